/*
 * Builds messages from an id and fixed defaults, so that a caller names only the fields that
 * matter to it. Fields that are passed in are spread last and win over the defaults.
 */
import type { Message, ToolCall, UserTextMessage } from '@/sync/transcript/messageTypes';

/**
 * With neither `pending` nor `sendError` set, this counts as confirmed and opens a turn in
 * `assignTurns`.
 */
export const user = (id: string, fields: Partial<UserTextMessage> = {}): UserTextMessage => ({
    kind: 'user-text',
    id,
    localId: null,
    createdAt: 0,
    text: id,
    ...fields,
});

/**
 * `satisfies` checks the shape but keeps the narrower type, so `fields` stay readable without a
 * check of `kind`.
 */
export const said = (
    id: string,
    fields: { text?: string; isThinking?: boolean; endsTurn?: true; turn?: string; createdAt?: number } = {},
) => ({ kind: 'agent-text', id, localId: null, createdAt: 0, text: id, ...fields }) satisfies Message;

/**
 * `createdAt` also fills the start and the end of the tool, so the call lasts 0 ms unless `tool`
 * overrides them.
 */
export const call = (id: string, tool: Partial<ToolCall> = {}, createdAt = 0): Message => ({
    kind: 'tool-call',
    id,
    localId: null,
    createdAt,
    children: [],
    tool: {
        callId: id,
        name: 'Read',
        state: 'completed',
        input: {},
        createdAt,
        startedAt: createdAt,
        completedAt: createdAt,
        description: null,
        ...tool,
    },
});

export const event = (id: string): Message => ({
    kind: 'agent-event',
    id,
    createdAt: 0,
    event: { type: 'message', message: id },
});

export const asking = { permission: { id: 'request', status: 'pending' } } as const;

/** Takes messages in the order in which a person reads them. Returns them as the store holds them, newest first. */
export const transcript = (...messages: Message[]): Message[] => messages.reverse();
