import { memo, type ReactNode } from 'react';
import { useProgressiveRows } from '@/hooks/useProgressiveRows';

type Draw<Item> = (item: Item, position: number) => ReactNode;

interface Props<Item> {
    items: readonly Item[];
    /** How many items are drawn at first, and how many more with each turn of the event loop. */
    step: number;
    children: Draw<Item>;
}

/** Draws a list in steps. An agent decides how long the list is, and even a very long one must not block the screen. */
export function Stepwise<Item>({ items, step, children }: Props<Item>) {
    // The key is always null, so that a new array of items does not start again with the first step.
    return useProgressiveRows(items, step, step, null).map((item, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the items have no identity beside their place
        <Step key={position} item={item} position={position} draw={children as Draw<unknown>} />
    ));
}

const Step = memo(({ item, position, draw }: { item: unknown; position: number; draw: Draw<unknown> }) =>
    draw(item, position),
);
