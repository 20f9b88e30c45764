import { useEffect, useState } from 'react';
import { SyntaxViewport } from '@/diff/colouring/SyntaxViewport';
import type { RowLayout } from './rowLayout';

/** A viewport that knows which rows are on the screen, so that their diffs are coloured first. */
export function useRowsInSight(layout: RowLayout): SyntaxViewport {
    const [viewport] = useState(() => new SyntaxViewport());
    useEffect(() => {
        const update = () =>
            viewport.update({ viewableItems: layout.idsInSight().map((key) => ({ key, isViewable: true })) });
        update();
        return layout.tracker.subscribe(update);
    }, [layout, viewport]);
    return viewport;
}
