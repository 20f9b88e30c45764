import { z } from 'zod';
import { filledText, number, optionalText } from './fields';

/** "done", "failed" and "cancelled" end the task. */
export const TaskStateSchema = z.enum(['accepted', 'running', 'needs_input', 'done', 'failed', 'cancelled']);

/** The task that an agent works on, as its session's agent state carries it. */
export const TaskStatusSchema = z.object({
    ref: filledText,
    state: TaskStateSchema,
    note: optionalText,
    progress: number.min(0).max(1).optional(),
});
export type TaskStatus = z.infer<typeof TaskStatusSchema>;
