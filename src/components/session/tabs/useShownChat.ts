import { useNavigation } from 'expo-router';
import { useEffect } from 'react';
import { usePendingChat } from '@/hooks/start/usePendingChat';
import { dismissPendingChat, getPendingChat } from '@/sync/newSession/pendingChats';

/** The pending chat that a session screen's address names, if any, and the way to show something else in that screen. */
export function useShownChat(id: string) {
    const navigation = useNavigation<{ setParams(params: { id: string }): void }>();
    const pending = usePendingChat(id);
    const fallBackTo = pending?.status === 'failed' ? pending.anchorSessionId : null;
    useEffect(() => {
        if (fallBackTo) navigation.setParams({ id: fallBackTo });
    }, [navigation, fallBackTo]);
    // One that is still starting goes on without its screen.
    useEffect(
        () => () => {
            const chat = getPendingChat(id);
            if (chat?.sessionId || chat?.status === 'failed') dismissPendingChat(id);
        },
        [id],
    );
    return { pending, show: (next: string) => navigation.setParams({ id: next }) };
}
