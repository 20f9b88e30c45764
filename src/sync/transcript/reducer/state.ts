import type { AgentState } from '@/wire/agentState';
import type {
    AgentEvent,
    Message,
    MessageAuthor,
    MessageMeta,
    TodoItem,
    ToolCall,
    ToolPermission,
    ToolResultBlock,
    UsageData,
} from '../messageTypes';
import type { Placed } from './entries';
import type { ToolRequest } from './latestRequests';
import { createSubagents, type SubagentState } from './subagents';
import { createTracer, type TracerState } from './tracer';

/**
 * What the reducer keeps behind one displayed message. `tool` is replaced and never changed in place, because displayed
 * messages hold it.
 */
export interface ReducerMessage {
    id: string;
    /** The record that the message came from. Null as long as a tool call is only known from its permission request. */
    realID: string | null;
    role: 'user' | 'agent';
    createdAt: number;
    writtenAt?: number;
    order: number;
    meta?: MessageMeta;
    turn?: string;
    text?: string;
    isThinking?: boolean;
    endsTurn?: true;
    tool?: ToolCall;
    /** The result that the tool call has ended with. */
    outcome?: ToolResult;
    event?: AgentEvent;

    localId?: string | null;
    claudeUuid?: string;
    codexItemId?: string;
    author?: MessageAuthor;
    /** This device shows its own message already, and the relay has not sent it back yet. */
    isUnsent?: true;
    pending?: boolean;
    sortAt?: number;
    /** Orders messages with the same `sortAt`. */
    sortOrder?: number;
    sendError?: string;
    /** The message is a slash command, and the harness has since written the same command into the transcript. */
    isRepeated?: boolean;
    /** How the message was shown when this app gave up sending it. It may have reached the relay all the same. */
    gaveUp?: 'held' | 'shown';
    /** The pictures of a given-up message that were moved to the newest end with it. */
    movedPictures?: ReducerMessage[];

    /**
     * Part of a sub-agent's work, but shown in the main transcript until the call that started the sub-agent is known.
     */
    isStray?: boolean;
    /** The id of the piece of sub-agent's work that this is part of. */
    sidechainId?: string;
    /** The message as last shown; absent when something about it has changed. */
    view?: Message;
}

export type ToolEntry = ReducerMessage & { tool: ToolCall };

/** What the agent said about a message of the user. */
export interface Receipt {
    createdAt: number;
    order: number;
    error?: string;
    pictures?: readonly string[];
}

/** What a permission request tells about a tool call. */
export interface PermissionEntry {
    permission: ToolPermission;
    arguments: unknown;
    createdAt: number;
    completedAt?: number;
    /** The same call had asked before. */
    isRepeated?: boolean;
}

/** A tool's result and when it came. */
export interface ToolResult {
    block: ToolResultBlock;
    createdAt: number;
    /** For comparing with the times of permission requests, which are by the clock of the agent's computer. */
    writtenAt: number;
    order: number;
    isSidechain: boolean;
}

/**
 * What the reducer keeps of one session between two calls. The reducer changes this in place; everybody else only reads
 * it.
 */
export interface ReducerState {
    /** Tool calls of the main transcript, those known only from a permission request included. */
    toolIdToMessageId: Map<string, string>;
    latestTodos?: { todos: TodoItem[] } & Placed;
    latestUsage?: UsageData;
    /** The order of the record that brought the latest usage, among those of the same moment. */
    latestUsageOrder: number;

    /** Display ids given out so far. */
    displayIds: Set<string>;
    /** The main transcript by display id. */
    messages: Map<string, ReducerMessage>;
    /** The ids of the records seen so far: those of user messages lead to the display id, all others to themselves. */
    messageIds: Map<string, string>;
    localIds: Map<string, string>;

    /** The work of sub-agents, oldest first, by the id of its first entry or of the tool call that started it. */
    sidechains: Map<string, ReducerMessage[]>;
    sidechainCalls: Map<string, ToolEntry>;
    subagents: SubagentState;
    tracer: TracerState;
    /** The user's slash commands, and the harness's copies of them, by the command with its arguments. */
    commands: Map<string, ReducerMessage[]>;

    /**
     * By their words: messages that another record may repeat, and those that may repeat one. Beside them the places in
     * the transcript where a turn has ended.
     */
    words: { said: Map<string, ReducerMessage[]>; repeating: Map<string, ReducerMessage[]>; turnEnds: number[] };

    permissions: Map<string, PermissionEntry>;
    /** The tool calls of all requests that were ever open, by the request's id: a decision may lack the call's id. */
    requestedCalls: Map<string, string>;
    /** The agent state whose requests the transcript shows, and the request that counts for each tool call. */
    agentState?: AgentState;
    requests: ReadonlyMap<string, ToolRequest>;
    /** Decided requests that the transcript does not show yet, the latest last. */
    unlisted: { callId: string; createdAt: number }[];
    /** The time of the oldest record seen, by the clock of its writer, as the times of permission requests are. */
    oldestAt: number;

    /** Results whose call has not been seen: pages arrive newest first. */
    earlyResults: Map<string, ToolResult>;
    /** Receipts whose message is not known yet, by the id they refer to. */
    pendingReceipts: Map<string, Receipt>;
    /** The relay's ids of sent messages that have not been shown yet, by local id. */
    unmatchedAckServerIds: Map<string, string>;
}

export function createReducer(): ReducerState {
    return {
        toolIdToMessageId: new Map(),
        latestUsageOrder: 0,
        displayIds: new Set(),
        messages: new Map(),
        messageIds: new Map(),
        localIds: new Map(),
        sidechains: new Map(),
        sidechainCalls: new Map(),
        subagents: createSubagents(),
        tracer: createTracer(),
        commands: new Map(),
        words: { said: new Map(), repeating: new Map(), turnEnds: [] },
        permissions: new Map(),
        requestedCalls: new Map(),
        requests: new Map(),
        unlisted: [],
        oldestAt: Number.POSITIVE_INFINITY,
        earlyResults: new Map(),
        pendingReceipts: new Map(),
        unmatchedAckServerIds: new Map(),
    };
}
