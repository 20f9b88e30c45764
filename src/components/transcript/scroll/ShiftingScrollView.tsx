import { useImperativeHandle, useState } from 'react';
import { ScrollView, View } from 'react-native';
import { AnchorPlace } from './anchorPlace';
import type { ShiftingScrollViewProps } from './ShiftingScrollView.types';

const byAnchor = { minIndexForVisible: 0 };

export function ShiftingScrollView({ shiftRef, children, ...props }: ShiftingScrollViewProps) {
    return (
        <ScrollView
            {...props}
            // By this name scripts/phoneCode.cjs finds the list, and has a mouse's wheel scroll it the right way.
            nativeID="turned-list"
            // The list is turned by 180 degrees, so the indicator would stand at the left.
            showsVerticalScrollIndicator={false}
            maintainVisibleContentPosition={byAnchor}
            // The phone would scroll to each text that is touched, and look for it where it was before the list was
            // turned.
            scrollsChildToFocus={false}
        >
            <Anchor shiftRef={shiftRef} />
            {children}
        </ScrollView>
    );
}

/**
 * With `maintainVisibleContentPosition` the phone scrolls by as much as the first child has moved, while it applies the
 * change. This empty view is the first child: moving it shifts the list.
 */
function Anchor({ shiftRef }: Pick<ShiftingScrollViewProps, 'shiftRef'>) {
    const [place] = useState(() => new AnchorPlace());
    const [top, setTop] = useState(place.top);
    useImperativeHandle(
        shiftRef,
        () => ({
            drawn: (offset, end) => place.drawn(offset, end),
            shift: (from, to, end) => setTop(place.shift(from, to, end)),
        }),
        [place],
    );
    return <View collapsable={false} style={{ position: 'absolute', top, left: 0, height: 0 }} />;
}
