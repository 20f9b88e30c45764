import { useFocusEffect } from 'expo-router';
import { useCallback, useLayoutEffect, useMemo, useRef } from 'react';
import { DraftKeeper } from './draftKeeper';

/**
 * Keeps the composer's text as the draft of its session. Without a session it does nothing. Changes come through
 * `textChanged`, not through a render: so a letter costs no render, and is not lost if a render never happens.
 */
export function useDraft(
    sessionId: string | null | undefined,
    /** The part of the composer's first text that came from the store. */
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
