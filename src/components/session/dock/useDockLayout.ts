import { useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { useWholeMeasure } from './useWholeMeasure';

/**
 * What the transcript and a dock that floats over it have to know of each other. A dock below the transcript covers
 * nothing.
 */
export function useDockLayout(sessionId: string | null, isFloating: boolean) {
    const [dockInset, onDockInsetChange] = useWholeMeasure();
    // Both are measured in every posture: a view that does not move when the phone is turned sends no `onLayout`.
    const [composerOffset, measureComposer] = useWholeMeasure();
    const [actionAreaOffset, onActionAreaOffsetChange] = useWholeMeasure();

    const [areDetailsVisible, setDetailsVisible] = useState(true);
    const [shown, setShown] = useState({ sessionId, isFloating });
    if (shown.sessionId !== sessionId || shown.isFloating !== isFloating) {
        setShown({ sessionId, isFloating });
        setDetailsVisible(true);
    }

    return {
        showStatusDetails: !isFloating || areDetailsVisible,
        onDockInsetChange,
        onComposerLayout: ({ nativeEvent }: LayoutChangeEvent) => measureComposer(nativeEvent.layout.y),
        onActionAreaOffsetChange,
        list: isFloating
            ? {
                  bottomContentInset: dockInset,
                  // The button stands just above the composer's panel, in the place of the rows that have faded out.
                  scrollButtonInset: Math.max(0, dockInset - composerOffset - actionAreaOffset),
                  onBottomDockVisibilityChange: setDetailsVisible,
              }
            : {},
    };
}
