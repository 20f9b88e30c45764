import { useLayoutEffect, useRef, useState } from 'react';
import { PixelRatio, View } from 'react-native';
import type { CellProps } from './Cell.types';

/**
 * The phone tells of a new height only after it has shown it. So a row takes no more room than the layout knows of, and
 * its neighbours move in the same frame as the scroll view that makes up for it.
 */
export function Cell({ id, layout, children }: CellProps) {
    const content = useRef<View>(null);
    const [height, setHeight] = useState(() => layout.heightOf(id));

    // The answer comes within the call, and leaves the list's rotation out.
    const measure = () =>
        content.current?.measureLayout(content.current, (_left, _top, width, exact) => {
            // A screen that is put away has no size. And by its place alone, a view is a pixel higher or lower.
            if (width === 0 || Math.abs(exact - layout.heightOf(id)) * PixelRatio.get() < 1.5) return;
            layout.measured(id, exact);
            setHeight(exact);
        });
    useLayoutEffect(measure);
    const resized = () => {
        measure();
        layout.remeasured();
    };

    return (
        <View style={{ height }}>
            <View ref={content} collapsable={false} style={unbounded} onLayout={resized}>
                {children}
            </View>
        </View>
    );
}

const unbounded = { position: 'absolute', top: 0, left: 0, right: 0 } as const;
