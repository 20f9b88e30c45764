import { useFocusEffect } from 'expo-router';
import { useCallback, useLayoutEffect, useMemo, useRef } from 'react';
import { DraftKeeper } from './draftKeeper';

/** Keeps the composer's text as the draft of its session. Without a session it does nothing. */
export function useDraft(
    sessionId: string | null | undefined,
    text: string,
    replaceText: (text: string) => void,
    options?: { autoSaveInterval?: number },
): { clearDraft(): void } {
    const pauseMs = options?.autoSaveInterval;
    const keeper = useRef<DraftKeeper>(undefined);
    const latest = useRef({ text, replaceText });

    // With the drawing and not after it: a text that is told late could overwrite a newer draft from the computer.
    useLayoutEffect(() => {
        latest.current = { text, replaceText };
        keeper.current?.textChanged(text);
    }, [text, replaceText]);

    useLayoutEffect(() => {
        if (!sessionId) return;
        const own = new DraftKeeper(
            sessionId,
            latest.current.text,
            (next) => latest.current.replaceText(next),
            pauseMs,
        );
        keeper.current = own;
        own.restore();
        return () => {
            own.close();
            keeper.current = undefined;
        };
    }, [sessionId, pauseMs]);

    useFocusEffect(useCallback(() => keeper.current?.restore(), []));

    return useMemo(() => ({ clearDraft: () => keeper.current?.clear() }), []);
}
