import { z } from 'zod';
import { isFields } from '@/utils/values/fields';
import {
    count,
    dropRefusedFields,
    lenient,
    nullishFlag,
    nullishNumber,
    nullishText,
    nullishTexts,
    number,
    optionalFlag,
    optionalNumber,
    optionalText,
    positiveInteger,
    text,
    texts,
} from './fields';
import { readRecord } from './readRecord';
import { ResultVoiceStateSchema } from './resultVoice';
import { TaskStatusSchema } from './taskStatus';

/**
 * An agent's open requests and its goal, after decryption. `readAgentState` leaves out only what does not fit, so that
 * one malformed field never hides a request on which the agent waits.
 */

export const AgentQuestionOptionSchema = z.looseObject({ label: text, description: nullishText });

export const AgentQuestionSchema = z.looseObject({
    id: text,
    header: text,
    question: text,
    options: z
        .array(AgentQuestionOptionSchema)
        .nullish()
        .transform((options) => options ?? []),
    multiSelect: nullishFlag,
    allowCustom: nullishFlag,
    required: nullishFlag,
});
export type AgentQuestion = z.infer<typeof AgentQuestionSchema>;

export const AgentQuestionAnswerSchema = z.looseObject({
    /** Labels of the chosen options. */
    options: texts.default(() => []),
    custom: nullishText,
});
export type AgentQuestionAnswer = z.infer<typeof AgentQuestionAnswerSchema>;

export const AgentFormSchema = z.looseObject({ questions: z.array(AgentQuestionSchema).default(() => []) });
export type AgentForm = z.infer<typeof AgentFormSchema>;

export const AgentCommunicationSchema = z.looseObject({
    /** "form" carries questions; the app cannot show any other kind. */
    kind: optionalText,
    createdAt: nullishNumber,
    /** If absent, use the communication's id. */
    toolUseId: nullishText,
    title: nullishText,
    /**
     * Dropped as a whole if any part is malformed. With a question or an option missing, the user would be asked
     * something else.
     */
    form: AgentFormSchema.nullish().catch(null),
});
export type AgentCommunication = z.infer<typeof AgentCommunicationSchema>;

export const CompletedAgentCommunicationSchema = AgentCommunicationSchema.extend({
    completedAt: nullishNumber,
    /** Absent if it cannot be read: the communication is completed all the same. */
    status: z.enum(['answered', 'cancelled']).optional(),
    answers: z.record(text, AgentQuestionAnswerSchema).nullish(),
});
export type CompletedAgentCommunication = z.infer<typeof CompletedAgentCommunicationSchema>;

const words = text.trim().min(1);

export const AgentGoalSourceSchema = z.enum(['claude', 'codex']);

export const AgentGoalCapabilitiesSchema = z.strictObject({
    clear: optionalFlag,
    stop: optionalFlag,
    edit: optionalFlag,
});
export type AgentGoalCapabilities = z.infer<typeof AgentGoalCapabilitiesSchema>;

export const AgentGoalProgressStepSchema = z.strictObject({
    text: words,
    status: z.enum(['pending', 'in_progress', 'completed']),
});

export const AgentGoalProgressSchema = z.strictObject({
    currentStep: positiveInteger.optional(),
    totalSteps: positiveInteger.optional(),
    steps: z.array(AgentGoalProgressStepSchema).optional(),
});
export type AgentGoalProgress = z.infer<typeof AgentGoalProgressSchema>;

const agentGoalFields = {
    source: AgentGoalSourceSchema,
    observedAt: count,
    sourceSessionId: words.optional(),
    sourceRevision: z.union([words, number]).optional(),
};

export const AgentGoalStatusSchema = z.discriminatedUnion('status', [
    z.strictObject({
        ...agentGoalFields,
        status: z.literal('unavailable'),
        reason: z.enum(['unsupported', 'not_loaded', 'stale', 'malformed', 'error', 'unknown']).optional(),
    }),
    z.strictObject({
        ...agentGoalFields,
        status: z.literal('inactive'),
        reason: z.enum(['none', 'cleared', 'completed', 'unknown']).optional(),
    }),
    z.strictObject({
        ...agentGoalFields,
        status: z.literal('active'),
        sourceSessionId: words,
        text: words,
        capabilities: AgentGoalCapabilitiesSchema.optional(),
        progress: AgentGoalProgressSchema.optional(),
    }),
]);
export type AgentGoalStatus = z.infer<typeof AgentGoalStatusSchema>;

const usageLimitsSchema = z.looseObject({
    capturedAt: optionalNumber,
    windows: z.array(
        z.looseObject({
            id: text,
            label: optionalText,
            status: optionalText,
            utilization: nullishNumber,
            resetsAt: nullishNumber,
        }),
    ),
});

const permissionRequestSchema = z.object({
    tool: optionalText,
    arguments: z.unknown().optional(),
    createdAt: nullishNumber,
    /** If absent or empty, use the request's id. */
    toolUseId: nullishText,
});
export type AgentPermissionRequest = z.infer<typeof permissionRequestSchema>;

const completedPermissionRequestSchema = permissionRequestSchema.extend({
    completedAt: nullishNumber,
    /** Absent if it cannot be read: the request is decided all the same. */
    status: z.enum(['canceled', 'denied', 'approved']).optional(),
    reason: nullishText,
    /** The permission mode chosen with the answer. */
    mode: nullishText,
    allowedTools: nullishTexts,
    /** The same list, under the key that other writers use. Read this where `allowedTools` is absent. */
    allowTools: nullishTexts,
    decision: z.enum(['approved', 'approved_for_session', 'denied', 'abort']).nullish(),
});
export type CompletedAgentPermissionRequest = z.infer<typeof completedPermissionRequestSchema>;

export const AgentStateSchema = z
    .object({
        /** The session is driven from the computer's terminal, where its permission prompts then appear. */
        controlledByUser: nullishFlag,
        usageLimits: usageLimitsSchema.optional(),
        communications: z.record(text, AgentCommunicationSchema).nullish(),
        completedCommunications: z.record(text, CompletedAgentCommunicationSchema).nullish(),
        requests: z.record(text, permissionRequestSchema).nullish(),
        completedRequests: z.record(text, completedPermissionRequestSchema).nullish(),
        agentGoalStatus: lenient(AgentGoalStatusSchema),
        taskStatus: TaskStatusSchema.nullish(),
        resultVoice: ResultVoiceStateSchema.nullish(),
    })
    .overwrite(dropRefusedFields);
export type AgentState = z.infer<typeof AgentStateSchema>;

/** A request whose id is listed as completed is decided, even if its entry cannot be read. */
function closeAll(completed: unknown): unknown {
    if (!isFields(completed)) return completed;
    return Object.fromEntries(Object.entries(completed).map(([id, entry]) => [id, isFields(entry) ? entry : {}]));
}

export function readAgentState(value: unknown): AgentState | null {
    const whole = AgentStateSchema.safeParse(value);
    if (whole.success) return whole.data;
    if (!isFields(value)) return null;
    const { completedRequests, completedCommunications } = value;
    const state = {
        ...value,
        completedRequests: closeAll(completedRequests),
        completedCommunications: closeAll(completedCommunications),
    };
    return readRecord(AgentStateSchema, state).data ?? null;
}

export const TodoItemSchema = z.object({
    content: text,
    status: z.enum(['pending', 'in_progress', 'completed']),
    priority: z.enum(['high', 'medium', 'low']).optional(),
    id: optionalText,
});
export type TodoItem = z.infer<typeof TodoItemSchema>;

export const TodoItemsSchema = z.array(TodoItemSchema);
