import { useFocusEffect } from 'expo-router';
import { useCallback, useLayoutEffect, useMemo, useRef } from 'react';
import { DraftKeeper } from './draftKeeper';

/**
 * Keeps the composer's text as the draft of its session. Without a session it does nothing. It is told of each change
 * and not drawn with it, so a letter costs no drawing and cannot be lost with one that never comes.
 */
export function useDraft(
    sessionId: string | null | undefined,
    /** What of the composer's first text came from the store. */
    stored: string,
    getText: () => string,
    replaceText: (text: string) => void,
    options?: { autoSaveInterval?: number },
): { textChanged(text: string): void; clearDraft(): void } {
    const pauseMs = options?.autoSaveInterval;
    const keeper = useRef<DraftKeeper>(undefined);
    const latest = useRef({ stored, getText, replaceText });
    useLayoutEffect(() => {
        latest.current = { stored, getText, replaceText };
    });

    useLayoutEffect(() => {
        if (!sessionId) return;
        const own = new DraftKeeper(
            sessionId,
            latest.current.stored,
            (next) => latest.current.replaceText(next),
            pauseMs,
        );
        keeper.current = own;
        own.begin(latest.current.getText());
        return () => {
            own.close();
            keeper.current = undefined;
        };
    }, [sessionId, pauseMs]);

    useFocusEffect(
        useCallback(() => {
            keeper.current?.takeUp();
            return () => keeper.current?.store();
        }, []),
    );

    return useMemo(
        () => ({ textChanged: (text) => keeper.current?.textChanged(text), clearDraft: () => keeper.current?.clear() }),
        [],
    );
}
