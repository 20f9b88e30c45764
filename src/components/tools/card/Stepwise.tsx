import { memo, type ReactNode } from 'react';
import { useProgressiveRows } from '@/hooks/useProgressiveRows';

type Draw<Item> = (item: Item, position: number) => ReactNode;

interface Props<Item> {
    items: readonly Item[];
    /** So many are drawn at once, and as many more with each turn. */
    step: number;
    children: Draw<Item>;
}

/** A list whose length an agent decides. However long, it does not hold the screen. */
export function Stepwise<Item>({ items, step, children }: Props<Item>) {
    // A list that is handed in anew keeps what is drawn of it.
    return useProgressiveRows(items, step, step, null).map((item, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the items have no identity beside their place
        <Step key={position} item={item} position={position} draw={children as Draw<unknown>} />
    ));
}

const Step = memo(({ item, position, draw }: { item: unknown; position: number; draw: Draw<unknown> }) =>
    draw(item, position),
);
