/*
 * Keeps a transcript for each session and turns incoming records into shown messages. The reducer
 * functions work on the entry's reducerState in place and tell which messages changed;
 * withChangedMessages makes the entry that holds them, and put stores it. Anything read from
 * reducerState must therefore be read after the reducer has run. applyMessages,
 * applyMessagesLoaded and applyUserMessageServerIds make an entry where there is none, while the
 * other writers do nothing without one.
 */
import { keepIfEqual } from '@/utils/values/keepIfEqual';
import { ownEntry } from '@/utils/values/ownEntry';
import { kezSendsMessageReceipts } from '../../agents/kezCapabilities';
import type { Session } from '../../records';
import type { Message, NormalizedMessage, UserMessageServerId } from '../../transcript/messageTypes';
import { isMutableTool } from '../../transcript/readingTools';
import { placePosted, reducer, registerUserMessageServerIds, withdrawRecords } from '../../transcript/reducer/reducer';
import { composerPush } from '../composerPush';
import type { StateAccess } from '../storageState';
import {
    createSessionMessages,
    replayAgentState,
    type SessionMessages,
    withChangedMessages,
    withLatestUsage,
} from './sessionMessages';

interface AppliedMessages {
    /** Ids of the messages that were created or changed. */
    changed: string[];
    /** The user's messages that the agent accepted or refused. */
    settledMessageIds: string[];
    /** A turn ended. */
    hasReadyEvent: boolean;
}

export interface MessagesSlice {
    sessionMessages: Record<string, SessionMessages>;

    applyMessages: (sessionId: string, messages: readonly NormalizedMessage[]) => AppliedMessages;
    /** Ends the first load, whether or not it brought messages. */
    applyMessagesLoaded: (sessionId: string) => void;
    /**
     * Links local ids to the ids the relay gave. Receipts from the agent name a message by the
     * latter.
     */
    applyUserMessageServerIds: (sessionId: string, pairs: readonly UserMessageServerId[]) => void;
    /** Places messages of this device among the others, though the relay has not sent them back. */
    placePostedMessages: (sessionId: string, ids: readonly string[]) => void;
    /** Removes messages that never left this device, by their local ids, and returns them. */
    withdrawMessages: (sessionId: string, localIds: ReadonlySet<string>) => Message[];
    /**
     * Has no effect before the session has an entry.
     */
    applyOlderMessagesPagination: (sessionId: string, pagination: { hasMore: boolean }) => void;
    applyOlderMessagesLoading: (sessionId: string, isLoadingOlder: boolean) => void;
    /** Whether the tool call may have changed files. True for an unknown call. */
    isMutableToolCall: (sessionId: string, toolUseId: string) => boolean;
}

export function createMessagesSlice({ get, changeBehindHome }: StateAccess): MessagesSlice {
    // Stores the entry and, if given, the session in one change, so that listeners see them
    // together. Both are compared by identity with what is held, and an unchanged one is left out.
    // Callers must therefore pass a new object for a change and the held one for none.
    const put = (sessionId: string, entry: SessionMessages, session?: Session) => {
        const { sessionMessages, sessions } = get();
        const isSessionChanged = session !== undefined && session !== ownEntry(sessions, sessionId);
        const isEntryChanged = entry !== ownEntry(sessionMessages, sessionId);
        changeBehindHome({
            ...(isEntryChanged && { sessionMessages: { ...sessionMessages, [sessionId]: entry } }),
            ...(isSessionChanged && { sessions: { ...sessions, [sessionId]: session } }),
        });
    };

    return {
        sessionMessages: {},

        applyMessages: (sessionId, messages) => {
            const held = ownEntry(get().sessions, sessionId);
            const entry = ownEntry(get().sessionMessages, sessionId) ?? createSessionMessages();
            // The agent state goes in with the records, so requests and their calls can be
            // matched. Unless hasMoreOlder is exactly false, older pages count as possible, and an
            // answered request from before the loaded messages is held back.
            const result = reducer(entry.reducerState, messages, held?.agentState, {
                holdUserMessagesUntilAccepted: kezSendsMessageReceipts(held?.metadata),
                hasMoreOlder: entry.hasMoreOlder !== false,
            });

            // Comes after the reducer, which has just brought the usage in reducerState up to
            // date. If the session is not held, this stays undefined and only the transcript is
            // stored.
            let session = held && withLatestUsage(held, entry.reducerState);
            if (session && result.todos) {
                // An equal list keeps the old object, so the session is not copied and put leaves
                // the sessions alone.
                const todos = keepIfEqual(session.todos, result.todos);
                if (todos !== session.todos) session = { ...session, todos };
            }
            const changed = withChangedMessages(entry, result.messages, result.removedMessageIds);
            // An empty batch ends the first load too. The entry is copied only if the flag was not
            // set, so a later batch without changes can keep its identity.
            put(sessionId, changed.isLoaded ? changed : { ...changed, isLoaded: true }, session);
            // Only the empty string counts here, not a missing draft.
            if (session?.draft === '') composerPush.drop(sessionId);

            return {
                changed: result.messages.map(({ id }) => id),
                settledMessageIds: result.settledMessageIds ?? [],
                hasReadyEvent: result.hasReadyEvent === true,
            };
        },

        applyMessagesLoaded: (sessionId) => {
            const entry = ownEntry(get().sessionMessages, sessionId);
            if (entry) {
                // A second call changes nothing and wakes no listener.
                if (!entry.isLoaded) put(sessionId, { ...entry, isLoaded: true });
                return;
            }
            // The agent's permission requests are shown even if there are no messages yet.
            const session = ownEntry(get().sessions, sessionId);
            const created = createSessionMessages();
            const shown = session ? replayAgentState(created, session) : created;
            // The usage is read after the replay, since both work on the same reducerState.
            put(sessionId, { ...shown, isLoaded: true }, session && withLatestUsage(session, created.reducerState));
        },

        applyUserMessageServerIds: (sessionId, pairs) => {
            // Without this, an empty list would store a new entry for a session that has none.
            if (pairs.length === 0) return;
            // Pairs may come ahead of the first messages. The new entry keeps them, and isLoaded
            // is left as it was.
            const entry = ownEntry(get().sessionMessages, sessionId) ?? createSessionMessages();
            put(sessionId, withChangedMessages(entry, registerUserMessageServerIds(entry.reducerState, pairs)));
        },

        placePostedMessages: (sessionId, ids) => {
            const entry = ownEntry(get().sessionMessages, sessionId);
            if (entry) put(sessionId, withChangedMessages(entry, placePosted(entry.reducerState, ids)));
        },

        withdrawMessages: (sessionId, localIds) => {
            const entry = ownEntry(get().sessionMessages, sessionId);
            if (!entry) return [];
            // Takes the records out of reducerState and gives the ids of their messages, which put
            // then removes from the shown ones.
            const ids = withdrawRecords(entry.reducerState, localIds);
            put(sessionId, withChangedMessages(entry, [], ids));
            // Here entry is still the one from before the removal, so its map is asked for the
            // messages. An id without a message is left out.
            return ids.flatMap((id) => entry.messagesMap.get(id) ?? []);
        },

        applyOlderMessagesPagination: (sessionId, { hasMore }) => {
            const entry = ownEntry(get().sessionMessages, sessionId);
            if (!entry || entry.hasMoreOlder === hasMore) return;
            const session = ownEntry(get().sessions, sessionId);
            // The flag has to be set before the replay, which reads it from the entry. Once it is
            // false, answered requests that waited for an older page appear.
            const paged = { ...entry, hasMoreOlder: hasMore };
            put(sessionId, session ? replayAgentState(paged, session) : paged);
        },

        applyOlderMessagesLoading: (sessionId, isLoadingOlder) => {
            const entry = ownEntry(get().sessionMessages, sessionId);
            if (entry && entry.isLoadingOlder !== isLoadingOlder) put(sessionId, { ...entry, isLoadingOlder });
        },

        isMutableToolCall: (sessionId, toolUseId) => {
            const entry = ownEntry(get().sessionMessages, sessionId);
            // Goes from the tool use id to the message id and from there to the message. Any step
            // may find nothing.
            const messageId = entry?.reducerState.toolIdToMessageId.get(toolUseId);
            const message = messageId === undefined ? undefined : entry?.messagesMap.get(messageId);
            // False needs a found tool call with a name that isMutableTool denies, such as Read. A
            // missing entry, call or name gives true, so a possible file change is not overlooked.
            return message?.kind !== 'tool-call' || !message.tool.name || isMutableTool(message.tool.name);
        },
    };
}
