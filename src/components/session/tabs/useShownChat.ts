import { useIsFocused, useNavigation } from 'expo-router';
import { useEffect, useLayoutEffect } from 'react';
import { usePendingChat } from '@/hooks/start/usePendingChat';
import { showAddress } from '@/platform/app/address';
import { dismissPendingChat, getPendingChat } from '@/sync/newSession/pendingChats';
import { getSessionRoute } from '@/utils/addresses/notificationRouting';

/** After this time the router has written its own address for a screen that came to the front. */
const ROUTED_AFTER_MS = 300;

/** The pending chat that a session screen's address names, if any, and the way to show something else in that screen. */
export function useShownChat(id: string) {
    const navigation = useNavigation<{ setParams(params: { id: string }): void }>();
    const pending = usePendingChat(id);
    const fallBackTo = pending?.status === 'failed' ? pending.anchorSessionId : null;
    useEffect(() => {
        if (fallBackTo) navigation.setParams({ id: fallBackTo });
    }, [navigation, fallBackTo]);
    const isFocused = useIsFocused();
    const sessionId = isFocused ? pending?.sessionId : undefined;
    useLayoutEffect(() => {
        if (!sessionId) return;
        let restore = () => {};
        // The browser shows the address of the chat's session, since the chat's own id means nothing after the page was
        // loaded again.
        const timer = setTimeout(() => {
            restore = showAddress(getSessionRoute(sessionId));
        }, ROUTED_AFTER_MS);
        return () => {
            clearTimeout(timer);
            restore();
        };
    }, [sessionId]);
    // A chat that is still starting is not dismissed: it goes on without its screen.
    useEffect(
        () => () => {
            const chat = getPendingChat(id);
            if (chat?.sessionId || chat?.status === 'failed') dismissPendingChat(id);
        },
        [id],
    );
    return { pending, show: (next: string) => navigation.setParams({ id: next }) };
}
