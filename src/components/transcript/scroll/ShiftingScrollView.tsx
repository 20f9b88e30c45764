import { useImperativeHandle, useRef, useState } from 'react';
import { ScrollView, View } from 'react-native';
import type { ShiftingScrollViewProps } from './ShiftingScrollView.types';

/** Beyond all rows, so that the anchor never counts as scrolled past. */
const FAR = 1_000_000;

/** The phone scrolls by as much as the first child has moved, while it applies the change. */
const BY_FIRST_CHILD = { minIndexForVisible: 0 };

export function ShiftingScrollView({ ref, tracker, children, older, newer, beyondRows }: ShiftingScrollViewProps) {
    const view = useRef<ScrollView>(null);
    const [anchor, setAnchor] = useState(FAR);
    useImperativeHandle(
        ref,
        () => ({
            shift: (from, to) => setAnchor((before) => before + to - from),
            scrollTo: (y, animated) => view.current?.scrollTo({ y, animated }),
        }),
        [],
    );
    return (
        <View style={frame} onLayout={({ nativeEvent }) => tracker.resized(nativeEvent.layout.height)}>
            <ScrollView
                ref={view}
                testID="transcript"
                maintainVisibleContentPosition={BY_FIRST_CHILD}
                removeClippedSubviews={false}
                // Turned round, the scroll bar would stand at the left.
                showsVerticalScrollIndicator={false}
                keyboardShouldPersistTaps="handled"
                keyboardDismissMode="none"
                scrollEventThrottle={16}
                onScroll={({ nativeEvent }) => tracker.scrolled(nativeEvent.contentOffset.y)}
                onScrollBeginDrag={() => tracker.setDragging(true)}
                onScrollEndDrag={() => tracker.setDragging(false)}
            >
                <View collapsable={false} style={{ position: 'absolute', top: anchor, left: 0, height: 0 }} />
                <View style={[upsideDown, { paddingTop: older, paddingBottom: newer }]}>{children}</View>
                <View style={upsideDown}>{beyondRows}</View>
            </ScrollView>
        </View>
    );
}

/** Turned, not mirrored: some phones hang over a mirrored scroll view. */
const upsideDown = { transform: [{ rotate: '180deg' }] } as const;
const frame = { flex: 1, overflow: 'hidden', ...upsideDown } as const;
