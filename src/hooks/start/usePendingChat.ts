import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { listChatsBeside, type PendingChat, pendingChats } from '@/sync/newSession/pendingChats';
import { ownEntry } from '@/utils/values/ownEntry';

type Chats = Readonly<Record<string, PendingChat>>;

/**
 * The chats as they were last returned. If only a chat's draft has changed, the same object is returned again: the
 * draft is only shown by its own field, so typing must not render anything else.
 */
const drawn = new WeakMap<object, PendingChat>();
function asDrawn(chat: PendingChat): PendingChat {
    // This list stays the same object as long as the chat exists, so it serves as the key.
    const held = drawn.get(chat.knownSessionIds);
    if (held?.sessionId === chat.sessionId && held.status === chat.status && held.queued === chat.queued) return held;
    drawn.set(chat.knownSessionIds, chat);
    return chat;
}

export function usePendingChat(id: string): PendingChat | null {
    return useStore(pendingChats, ({ chats }) => {
        const chat = ownEntry(chats, id);
        return chat ? asDrawn(chat) : null;
    });
}

export function usePendingChatRecords(): Chats {
    const select = ({ chats }: { chats: Chats }) =>
        Object.fromEntries(Object.values(chats).map((chat) => [chat.id, asDrawn(chat)]));
    return useStore(pendingChats, useShallow(select));
}

export function usePendingChatsBeside(sessionIds: readonly string[]): PendingChat[] {
    return listChatsBeside(usePendingChatRecords(), sessionIds);
}
