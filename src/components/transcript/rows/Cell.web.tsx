import { type CSSProperties, useLayoutEffect, useRef } from 'react';
import type { CellProps } from './Cell.types';

type Owner = Pick<CellProps, 'id' | 'layout'>;

const owners = new WeakMap<Element, Owner>();

function measure(element: Element, { id, layout }: Owner): void {
    const { width, height } = element.getBoundingClientRect();
    // A screen that is put away has no size.
    if (width > 0) layout.measured(id, height);
}

const sizes = new ResizeObserver((entries) => {
    for (const { target } of entries) measure(target, owners.get(target)!);
    for (const { target } of entries) owners.get(target)!.layout.remeasured();
});

/** A browser tells of a new height before it shows it, so a row simply takes the room that it needs. */
export function Cell({ id, layout, children }: CellProps) {
    const ref = useRef<HTMLDivElement>(null);
    useLayoutEffect(() => measure(ref.current!, { id, layout }));
    useLayoutEffect(() => {
        const element = ref.current!;
        owners.set(element, { id, layout });
        sizes.observe(element);
        return () => sizes.unobserve(element);
    }, [id, layout]);
    return (
        <div ref={ref} data-testid="transcript-row" style={column}>
            {children}
        </div>
    );
}

const column: CSSProperties = { display: 'flex', flexDirection: 'column', contain: 'content' };
