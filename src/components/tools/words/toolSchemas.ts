import { z } from 'zod';
import { TodoItemsSchema } from '@/wire/agentState';

/**
 * What the views read from inputs and results. Any field may be absent, but a field of the wrong type makes the whole
 * value unreadable.
 */

const text = z.string().optional();
const replaceAll = z.boolean().default(false);
const todos = TodoItemsSchema.optional();

export const EditInputSchema = z.looseObject({
    file_path: text,
    old_string: text,
    new_string: text,
    replace_all: replaceAll,
});

export const MultiEditInputSchema = z.looseObject({
    file_path: text,
    edits: z.array(z.object({ old_string: z.string(), new_string: z.string(), replace_all: replaceAll })).optional(),
});

export const WriteInputSchema = z.looseObject({ file_path: text, content: text });

export const PlanInputSchema = z.looseObject({ plan: text });

export const TodoInputSchema = z.looseObject({ todos });

export const TodoResultSchema = z.looseObject({ oldTodos: todos, newTodos: todos });

/** Codex calls its list a plan. */
export const PlanStepsSchema = z.looseObject({
    plan: z.array(z.object({ step: z.string(), status: TodoItemsSchema.element.shape.status })),
});

export const BashResultSchema = z.looseObject({ stdout: text, stderr: text });
