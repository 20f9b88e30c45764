import { createContext, use, useEffect, useRef, useState } from 'react';
import type { View } from 'react-native';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { Listeners } from '@/utils/listeners';

/** Rows are mounted in blocks of this size, so that scrolling on leaves the other blocks as they are. */
export const BLOCK = 20;
/** How far above and below the screen rows are mounted, in points. */
const MARGIN = 700;

/** From `start` up to, but without, `end`. */
export interface RowRange {
    start: number;
    end: number;
}

/** Tells the diffs in a list, at most once in a frame, that their place on the screen may have changed. */
export class ListMovement {
    private readonly listeners = new Listeners();
    readonly subscribe = this.listeners.subscribe;
    private isDue = false;
    private shifted = 0;

    readonly tell = (): void => {
        if (this.isDue || this.listeners.isEmpty) return;
        this.isDue = true;
        requestAnimationFrame(() => {
            this.isDue = false;
            this.listeners.tell();
        });
    };

    /**
     * Notes how far the lines that are being read were moved down by lines inserted above them. The list scrolls on by
     * as much with its next layout.
     */
    shift(points: number): void {
        this.shifted += points;
    }

    takeShift(): number {
        const points = this.shifted;
        this.shifted = 0;
        return points;
    }
}

/** In a list that provides this context, diffs whose rows all have one height mount only the rows near the screen. */
export const RowWindow = createContext<ListMovement | null>(null);

/** Which rows of the view that gets `ref` are near the screen. Outside a `RowWindow` there is no range. */
export function useRowRange(rowCount: number, rowHeight: number) {
    const movement = use(RowWindow);
    const ref = useRef<View>(null);
    const screenHeight = useLayoutDimensions().height;
    const [range, setRange] = useState<RowRange>({ start: 0, end: 2 * BLOCK });
    const isWindowed = movement !== null && rowCount > 2 * BLOCK;
    useEffect(() => {
        if (!isWindowed) return;
        const place = () =>
            ref.current?.measureInWindow((_left, top) => {
                const blocksTo = (y: number) => Math.max(0, Math.min(rowCount, (y - top) / rowHeight)) / BLOCK;
                const start = Math.floor(blocksTo(-MARGIN)) * BLOCK;
                const end = Math.ceil(blocksTo(screenHeight + MARGIN)) * BLOCK;
                setRange((old) => (old.start === start && old.end === end ? old : { start, end }));
            });
        const unsubscribe = movement.subscribe(place);
        movement.tell();
        return unsubscribe;
    }, [movement, isWindowed, rowCount, rowHeight, screenHeight]);
    return { ref, range: movement ? (isWindowed ? range : { start: 0, end: rowCount }) : undefined };
}
