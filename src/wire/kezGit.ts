/** What Kez answers when it is asked how its workspace differs from the comparison base. */
import { z } from 'zod';

const count = z.number().int().nonnegative();
const path = z.string().min(1);

/**
 * Anchored at both ends: exactly 40 or 64 lowercase hex digits, the lengths of SHA-1 and SHA-256
 * object names. Abbreviated hashes, uppercase digits and branch names fail.
 */
export const GitRevisionSchema = z.string().regex(/^(?:[0-9a-f]{40}|[0-9a-f]{64})$/);

/**
 * `catch` turns an unknown or absent status into 'modified', so one such file does not make the
 * whole state fail. The three flags have no such fallback: a file without `staged` is refused, and
 * with it the state that lists it.
 */
export const JorviAgentGitFileSchema = z.looseObject({
    path,
    previousPath: path.optional(),
    /** A newer harness may know more kinds of change. */
    status: z
        .enum([
            'added',
            'conflicted',
            'copied',
            'deleted',
            'modified',
            'renamed',
            'submodule',
            'type_changed',
            'untracked',
        ])
        .catch('modified'),
    staged: z.boolean(),
    unstaged: z.boolean(),
    binary: z.boolean(),
    insertions: count.optional(),
    deletions: count.optional(),
});

/**
 * The refinement ties two fields together: 'ready' with a null base is refused, with the issue
 * placed at `base`, while 'unavailable' passes with or without one. `facts.head` is checked as
 * plain text, unlike `base`.
 */
export const JorviAgentGitStateSchema = z
    .looseObject({
        facts: z.looseObject({
            branch: z.string().nullable(),
            detached: z.boolean(),
            head: z.string().nullable(),
            upstream: z.string().nullable(),
            ahead: count,
            behind: count,
        }),
        comparison: z.enum(['ready', 'unavailable']),
        base: GitRevisionSchema.nullable(),
        /** The number of all changed files, also of those that `files` leaves out. */
        changedFiles: count,
        insertions: count,
        deletions: count,
        countsExact: z.boolean(),
        conflicted: z.boolean(),
        files: z.array(JorviAgentGitFileSchema),
        filesTruncated: z.boolean(),
        scannedAt: z.number().nonnegative(),
    })
    .refine(({ comparison, base }) => comparison !== 'ready' || base !== null, {
        path: ['base'],
        message: 'A ready Git comparison must include a base revision.',
    });

export const JorviAgentGitFailureSchema = z.looseObject({
    success: z.literal(false),
    error: z.string().min(1),
});

/**
 * The literal true keeps these answers apart from a failure, whose `success` is false. `extend`
 * carries over the loose handling, so undeclared keys survive in the answers too.
 */
const Success = z.looseObject({ success: z.literal(true) });
export const GitStateAnswerSchema = Success.extend({ git: JorviAgentGitStateSchema });
export const FileAtRevisionAnswerSchema = Success.extend({ content: z.string() });
export const FileAnswerSchema = FileAtRevisionAnswerSchema.extend({ hash: z.string().regex(/^[0-9a-f]{64}$/) });

export type JorviAgentGitFailure = z.infer<typeof JorviAgentGitFailureSchema>;
export type JorviAgentGitFile = z.infer<typeof JorviAgentGitFileSchema>;
export type JorviAgentGitState = z.infer<typeof JorviAgentGitStateSchema>;
