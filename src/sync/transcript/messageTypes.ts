import type { TodoItem } from '@/wire/agentState';
import type { UsageData } from '../records';
import type { MessageMeta } from './messageMeta';

export type { MessageMeta, TodoItem, UsageData };

/**
 * The two forms a transcript record takes after it was read: `NormalizedMessage`, the same for every agent, and
 * `Message`, what a person sees. The reducer folds the first into the second.
 */

// --- One record, whoever wrote it

/** Token counts as the agents report them; they may report more. */
export interface TokenUsage {
    input_tokens: number;
    output_tokens: number;
    cache_creation_input_tokens?: number | null;
    cache_read_input_tokens?: number | null;
    context_window?: number | null;
    service_tier?: string | null;
    [key: string]: unknown;
}

/** Who wrote a user message, where several people share a session. */
export interface MessageAuthor {
    id: string;
    name: string;
    /** The session belongs to this person. */
    owner?: boolean;
    [key: string]: unknown;
}

/** What a person sees as one line between the messages. */
export type AgentEvent =
    | { type: 'switch'; mode: 'local' | 'remote' }
    | { type: 'message'; message: string }
    /** Seconds since the epoch. */
    | { type: 'limit-reached'; endsAt: number };

export type NormalizedEvent =
    | AgentEvent
    /** The end of a turn. */
    | { type: 'ready' }
    /** `ref` is the id of the user's message: the relay's, or the local one. */
    | { type: 'user-message-accepted'; ref: string }
    | {
          type: 'user-message-rejected';
          ref: string;
          reason: string;
          /** The local ids of the message's pictures, which move together with the message. Only this app sets them. */
          pictures?: readonly string[];
      };

/** A decision about a tool that came together with its result. */
interface ResultPermissions {
    date: number;
    result: 'approved' | 'denied';
    mode?: string;
    allowedTools?: string[];
    decision?: PermissionDecision;
}

/** Where a block stands in the agent's own tree of entries. */
interface BlockOrigin {
    uuid: string;
    parentUUID: string | null;
}

export type ToolCallBlock = BlockOrigin & {
    type: 'tool-call';
    id: string;
    name: string;
    input: unknown;
    description: string | null;
    title?: string;
};

export type ToolResultBlock = BlockOrigin & {
    type: 'tool-result';
    tool_use_id: string;
    content: unknown;
    is_error: boolean;
    permissions?: ResultPermissions;
    /** Somebody at the computer has refused the call. */
    isRefused?: true;
};

export type NormalizedBlock =
    /** `endsTurn` marks an answer: the agent has rested after it, whatever it said later. */
    | (BlockOrigin & { type: 'text'; text: string; endsTurn?: true })
    | (BlockOrigin & { type: 'thinking'; thinking: string })
    | ToolCallBlock
    | ToolResultBlock
    /** What a sub-agent was told: its prompt or, if the entry has a parent, a message during its work. */
    | { type: 'sidechain'; uuid: string; prompt: string; parentUUID?: string }
    /** An entry of a sub-agent's work that shows nothing, but connects the entries before and after it. */
    | (BlockOrigin & { type: 'link' });

interface NormalizedBase {
    id: string;
    localId: string | null;
    /**
     * When the record was written, by the clock of its writer, as in the agent state. Where the record does not tell:
     * when the relay stored it.
     */
    createdAt: number;
    /**
     * When the relay stored the record, or when this device showed it, until the relay has it. Only beside a writer's own
     * time.
     */
    storedAt?: number;
    /** The record's number in the session, where the caller knows it. It keeps records of one moment in order. */
    seq?: number;
    /** The words may stand in the transcript already, in a record of their own. */
    mayRepeat?: true;
    /** Part of a sub-agent's work. */
    isSidechain: boolean;
    /** The sub-agent's id, if its records contain one. */
    agentId?: string;
    meta?: MessageMeta;
    /** The agent's turn that the record belongs to. */
    turn?: string;
    /** The agents' own ids of the record. */
    claudeUuid?: string;
    codexItemId?: string;
}

export type NormalizedUserMessage = NormalizedBase & {
    role: 'user';
    content: { type: 'text'; text: string };
    author?: MessageAuthor;
};

export type NormalizedAgentMessage = NormalizedBase & {
    role: 'agent';
    content: NormalizedBlock[];
    usage?: TokenUsage;
};

type NormalizedEventMessage = NormalizedBase & { role: 'event'; content: NormalizedEvent };

export type NormalizedMessage = NormalizedUserMessage | NormalizedAgentMessage | NormalizedEventMessage;

// --- What a person sees

export type PermissionDecision = 'approved' | 'approved_for_session' | 'denied' | 'abort';

export interface ToolPermission {
    /** The request's id, or the tool call's when the decision came with the result. */
    id: string;
    status: 'pending' | 'approved' | 'denied' | 'canceled';
    /** Only while the request is pending: when it was made. One call may ask several times, even under the same id. */
    askedAt?: number;
    reason?: string;
    /** The permission mode under which it was decided. */
    mode?: string;
    allowedTools?: string[];
    decision?: PermissionDecision;
    /** Only when the decision came with the result. */
    date?: number;
}

export interface ToolCall {
    callId: string;
    name: string;
    state: 'running' | 'completed' | 'error';
    input: unknown;
    createdAt: number;
    /** Null as long as the call is only known from its permission request. */
    startedAt: number | null;
    completedAt: number | null;
    description: string | null;
    title?: string;
    /** The tool's output, `{error}` for a refused call, or "Approved" while only the decision is known. */
    result?: unknown;
    permission?: ToolPermission;
}

interface MessageBase {
    id: string;
    /** The time by the relay's clock, or by that of this device until the relay has the record. */
    createdAt: number;
    /** The time by the clock of the agent's computer, if the record tells it. */
    writtenAt?: number;
    /** Decides between messages of the same moment: the higher one is the newer. */
    order?: number;
    /** This device shows its own message already, and the relay has not sent it back yet. */
    isUnsent?: true;
    meta?: MessageMeta;
}

export type UserTextMessage = MessageBase & {
    kind: 'user-text';
    localId: string | null;
    text: string;
    /** Shown in place of the text. */
    displayText?: string;
    claudeUuid?: string;
    codexItemId?: string;
    /** The agent has neither accepted nor rejected the message yet. */
    pending?: boolean;
    /** Why the message was not sent, or was rejected by the agent. */
    sendError?: string;
    /** Takes the place of `createdAt` in the order of the transcript. */
    sortAt?: number;
    /** Orders messages with the same time, in the place of `order`. */
    sortOrder?: number;
    author?: MessageAuthor;
    /** The message is a slash command, and the harness has since written the same command into the transcript. */
    isRepeated?: boolean;
};

export type AgentTextMessage = MessageBase & {
    kind: 'agent-text';
    localId: null;
    text: string;
    isThinking?: boolean;
    /** An answer: the agent has rested after it. Not every agent tells. */
    endsTurn?: true;
    turn?: string;
};

export type ToolCallMessage = MessageBase & {
    kind: 'tool-call';
    localId: null;
    tool: ToolCall;
    /** The work of the sub-agent that this call started, oldest first. */
    children: Message[];
    turn?: string;
    /** Only of a picture whose message was not sent: it takes the place of `createdAt` in the order of the transcript. */
    sortAt?: number;
};

type AgentEventMessage = MessageBase & { kind: 'agent-event'; event: AgentEvent; turn?: string };

export type Message = UserTextMessage | AgentTextMessage | ToolCallMessage | AgentEventMessage;

// --- What the reducer takes and gives

export interface ReducerOptions {
    /** The session's agent confirms each message; until then the user's own message stands as the newest. */
    holdUserMessagesUntilAccepted?: boolean;
    /** There are, or may be, older records than those given so far. */
    hasMoreOlder?: boolean;
}

export interface ReducerResult {
    /** What this call created or changed. */
    messages: Message[];
    /**
     * Messages that have to be removed from the transcript. The work of a sub-agent shows in the main transcript until
     * the call that started it is loaded, and below that call from then on.
     */
    removedMessageIds?: string[];
    /** The latest list seen in the session so far. */
    todos?: TodoItem[];
    usage?: Omit<UsageData, 'timestamp'>;
    /** The batch held the end of a turn. */
    hasReadyEvent?: true;
    /** The user's messages that were accepted or refused in this call. */
    settledMessageIds?: string[];
}

/** The relay's answer to a message that this app sent. */
export interface UserMessageServerId {
    localId: string;
    serverId: string;
}
