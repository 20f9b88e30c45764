import { createStore } from 'zustand/vanilla';
import { random } from '@/platform/cryptography/random';
import { ownEntry } from '@/utils/values/ownEntry';

/** A chat that was asked for beside a session, and whose own session the computer is still starting. */
export interface PendingChat {
    /** Stands in the address in place of a session's id. */
    id: string;
    /** The session beside which it was opened. */
    anchorSessionId: string;
    /** Null until the chat is handed over to its session. */
    sessionId: string | null;
    /** The sessions of the anchor's workspace when the chat was opened. */
    knownSessionIds: readonly string[];
    /** A chat that was handed over stays "starting". */
    status: 'starting' | 'failed';
    draft: string;
    /** What was sent meanwhile, oldest first and as typed. */
    queued: readonly string[];
    createdAt: number;
}

/**
 * Kept in memory only, but `voice/heldSpeech` stores a copy of the texts until a session has them. A change replaces
 * the chat's object. A call that changes nothing notifies nobody.
 */
export const pendingChats = createStore<{ chats: Readonly<Record<string, PendingChat>> }>(() => ({ chats: {} }));

export const getPendingChat = (id: string): PendingChat | null => ownEntry(pendingChats.getState().chats, id) ?? null;

function keepOnly(wanted: (chat: PendingChat) => boolean): Record<string, PendingChat> {
    return Object.fromEntries(Object.entries(pendingChats.getState().chats).filter(([, chat]) => wanted(chat)));
}

export function openPendingChat(anchorSessionId: string, knownSessionIds: readonly string[]): PendingChat {
    const chat: PendingChat = {
        id: `pending-chat:${random.uuid()}`,
        anchorSessionId,
        sessionId: null,
        knownSessionIds: [...knownSessionIds],
        status: 'starting',
        draft: '',
        queued: [],
        createdAt: Date.now(),
    };
    pendingChats.setState({ chats: { [chat.id]: chat, ...keepOnly(({ status }) => status !== 'failed') } });
    return chat;
}

/** A chat that has its session or has failed no longer changes. */
function changeWhileStarting(id: string, change: (chat: PendingChat) => Partial<PendingChat> | false): void {
    const chat = getPendingChat(id);
    const changes = chat?.sessionId === null && chat.status === 'starting' && change(chat);
    if (changes) pendingChats.setState(({ chats }) => ({ chats: { ...chats, [id]: { ...chat, ...changes } } }));
}

export function submitPendingChat(id: string, text: string): void {
    changeWhileStarting(id, ({ queued }) => text.trim() !== '' && { draft: '', queued: [...queued, text] });
}

export function setPendingChatDraft(id: string, text: string): void {
    changeWhileStarting(id, ({ draft }) => draft !== text && { draft: text });
}

export function settlePendingChat(id: string, sessionId: string): void {
    changeWhileStarting(id, () => ({ sessionId }));
}

export function failPendingChat(id: string): void {
    changeWhileStarting(id, () => ({ status: 'failed' }));
}

export function dismissPendingChat(id: string): void {
    if (getPendingChat(id)) pendingChats.setState({ chats: keepOnly((chat) => chat.id !== id) });
}

/**
 * The chats that were opened beside these sessions, oldest first. Includes those that already have their own session.
 */
export function listChatsBeside(
    chats: Readonly<Record<string, PendingChat>>,
    sessionIds: readonly string[],
): PendingChat[] {
    // The map holds the newest first, which settles the order within a millisecond.
    return Object.values(chats)
        .filter(({ status, anchorSessionId }) => status === 'starting' && sessionIds.includes(anchorSessionId))
        .reverse()
        .sort((first, second) => first.createdAt - second.createdAt);
}
