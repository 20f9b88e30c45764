import { z } from 'zod';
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
    optionalText,
    positiveInteger,
    text,
    texts,
} from './fields';
import { ResultVoiceStateSchema } from './resultVoice';
import { TaskStatusSchema } from './taskStatus';

/**
 * What an agent asks for and is working towards, after decryption. As in the other records of a computer, `optional`
 * refuses null and `nullish` takes it; what breaks such a rule makes the whole record unreadable.
 */

export const AgentQuestionOptionSchema = z.looseObject({ label: text, description: nullishText });

export const AgentQuestionSchema = z.looseObject({
    id: text,
    header: text,
    question: text,
    options: z.array(AgentQuestionOptionSchema).default(() => []),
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
    kind: text,
    createdAt: nullishNumber,
    /** Where it is absent, the communication's id stands for it. */
    toolUseId: nullishText,
    title: nullishText,
    form: AgentFormSchema.nullish(),
});
export type AgentCommunication = z.infer<typeof AgentCommunicationSchema>;

export const CompletedAgentCommunicationSchema = AgentCommunicationSchema.extend({
    completedAt: nullishNumber,
    status: z.enum(['answered', 'cancelled']),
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
    capturedAt: number,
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
    tool: text,
    arguments: z.unknown().optional(),
    createdAt: nullishNumber,
    /** Where it is absent or empty, the request's id stands for it. */
    toolUseId: nullishText,
});
export type AgentPermissionRequest = z.infer<typeof permissionRequestSchema>;

const completedPermissionRequestSchema = permissionRequestSchema.extend({
    completedAt: nullishNumber,
    status: z.enum(['canceled', 'denied', 'approved']),
    reason: nullishText,
    /** The permission mode chosen with the answer. */
    mode: nullishText,
    allowedTools: nullishTexts,
    /** The same list under the key of other writers; read it where `allowedTools` is absent. */
    allowTools: nullishTexts,
    decision: z.enum(['approved', 'approved_for_session', 'denied', 'abort']).nullish(),
});
export type CompletedAgentPermissionRequest = z.infer<typeof completedPermissionRequestSchema>;

export const AgentStateSchema = z
    .object({
        /** The session is driven from the computer's terminal, where its permission prompts then appear. */
        controlledByUser: nullishFlag,
        usageLimits: lenient(usageLimitsSchema),
        communications: z.record(text, AgentCommunicationSchema).nullish(),
        completedCommunications: z.record(text, CompletedAgentCommunicationSchema).nullish(),
        requests: z.record(text, permissionRequestSchema).nullish(),
        completedRequests: z.record(text, completedPermissionRequestSchema).nullish(),
        agentGoalStatus: AgentGoalStatusSchema.optional(),
        taskStatus: TaskStatusSchema.nullish(),
        resultVoice: ResultVoiceStateSchema.nullish(),
    })
    .overwrite(dropRefusedFields);
export type AgentState = z.infer<typeof AgentStateSchema>;

export const TodoItemSchema = z.object({
    content: text,
    status: z.enum(['pending', 'in_progress', 'completed']),
    priority: z.enum(['high', 'medium', 'low']).optional(),
    id: optionalText,
});
export type TodoItem = z.infer<typeof TodoItemSchema>;

export const TodoItemsSchema = z.array(TodoItemSchema);
