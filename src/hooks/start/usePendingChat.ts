import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { listChatsBeside, type PendingChat, pendingChats } from '@/sync/newSession/pendingChats';
import { ownEntry } from '@/utils/values/ownEntry';

type Chats = Readonly<Record<string, PendingChat>>;

/** Nobody draws a chat's draft but its field, so typing in it draws nothing here. */
const drawn = new WeakMap<object, PendingChat>();
function asDrawn(chat: PendingChat): PendingChat {
    // A chat keeps this list for its life.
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
