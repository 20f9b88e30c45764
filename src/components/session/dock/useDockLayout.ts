import { useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { useWholeMeasure } from './useWholeMeasure';

/** What the transcript and the dock that floats over it must know of each other. Of a dock below it, nothing. */
export function useDockLayout(sessionId: string | null, isFloating: boolean) {
    const [dockInset, onDockInsetChange] = useWholeMeasure();
    // Both are measured in any posture: a view that has not moved when the phone is turned says nothing.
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
                  // Just above the composer's panel, where the rows that have faded stand.
                  scrollButtonInset: Math.max(0, dockInset - composerOffset - actionAreaOffset),
                  onBottomDockVisibilityChange: setDetailsVisible,
              }
            : {},
    };
}
