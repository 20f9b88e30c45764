/*
 * Checks decrypted records and gives them their types. `RawRecordSchema` first lets
 * `preprocessMessageContent` rewrite older spellings in place, then narrows step by step: by role,
 * by content type, and by the type of the data inside. Of the unions here, only the one for
 * Claude's blocks has a catch-all; an unknown kind in any other fails the whole record. The
 * inferred types are what the normalizers switch on, so a kind added here needs a case there too.
 */
import { z } from 'zod';
import { isFields } from '@/utils/values/fields';
import { lenient, number, text, texts } from '@/wire/fields';
import { looseFlag, loosen, looseText, nullishLooseFlag, nullishLooseText } from './looseFields';
import { MessageMetaSchema } from './messageMeta';
import { RawEnvelopeSchema, TokenUsageSchema } from './rawEnvelope';
import { withoutPictures } from './withoutPictures';

/** Transcript records as they come out of decryption, in the dialects of all agents and of this app. */

/** Any value or none: the inputs and outputs of tools are not checked. */
const anything = z.unknown().optional();

// --- Claude Code

const toolResultPermissionsSchema = z.object({
    date: number,
    result: z.enum(['approved', 'denied']),
    mode: looseText,
    allowedTools: lenient(texts),
    decision: lenient(z.enum(['approved', 'approved_for_session', 'denied', 'abort'])),
});

/**
 * Loose objects keep keys that are not listed, so a block's extra fields outlive the check. The
 * plain objects around them drop such keys.
 */
const knownBlockSchema = z.discriminatedUnion('type', [
    z.looseObject({ type: z.literal('text'), text }),
    z.looseObject({ type: z.literal('thinking'), thinking: text }),
    z.looseObject({ type: z.literal('tool_use'), id: text, name: text, input: anything }),
    z.looseObject({
        type: z.literal('tool_result'),
        tool_use_id: text,
        /** A text, or a list of blocks of any kind. */
        content: anything,
        is_error: looseFlag,
        permissions: lenient(toolResultPermissionsSchema),
    }),
]);

/**
 * Also accepts blocks of unknown kinds, which new versions of the agent bring. Only the unknown block is lost, not its
 * message.
 */
const claudeBlockSchema = knownBlockSchema.or(z.unknown().transform((block) => ({ type: 'other' as const, block })));
/**
 * A known kind with a broken field also ends as `other`: a `tool_use` without an `id` fails the
 * first schema and comes out as `{ type: 'other', block }`, with the original block inside.
 */
export type ClaudeBlock = z.infer<typeof claudeBlockSchema>;

/**
 * Spread into every kind of entry below, so code can read these from a `ClaudeOutput` before it
 * looks at `type`.
 */
const claudeEntryFields = {
    isSidechain: nullishLooseFlag,
    isCompactSummary: nullishLooseFlag,
    isMeta: nullishLooseFlag,
    uuid: nullishLooseText,
    parentUuid: nullishLooseText,
    agentId: nullishLooseText,
};

/**
 * Fields that are not listed are stripped, so a normalizer can only use what is named here. A
 * `system` entry, for example, keeps nothing but its type and the shared fields. The content of a
 * user may be a plain text, that of the assistant must be a list.
 */
const claudeOutputSchema = z.discriminatedUnion('type', [
    z.object({ type: z.literal('system'), ...claudeEntryFields }),
    z.object({ type: z.literal('result'), ...claudeEntryFields, result: nullishLooseText }),
    z.object({ type: z.literal('summary'), ...claudeEntryFields, summary: text }),
    z.object({
        type: z.literal('assistant'),
        ...claudeEntryFields,
        message: z.object({
            role: z.literal('assistant'),
            model: text,
            content: z.array(claudeBlockSchema),
            stop_reason: nullishLooseText,
            usage: lenient(TokenUsageSchema),
        }),
    }),
    z.object({
        type: z.literal('user'),
        ...claudeEntryFields,
        message: z.object({ role: z.literal('user'), content: z.union([text, z.array(claudeBlockSchema)]) }),
        toolUseResult: anything,
        origin: anything,
        promptSource: nullishLooseText,
        isSynthetic: nullishLooseFlag,
    }),
    z.object({ type: z.literal('attachment'), ...claudeEntryFields, attachment: anything }),
]);
export type ClaudeOutput = z.infer<typeof claudeOutputSchema>;

// --- Codex, and the agents behind the agent client protocol

const spokenSchemas = [
    z.object({ type: z.literal('reasoning'), message: text }),
    z.object({ type: z.literal('message'), message: text }),
    z.object({ type: z.literal('tool-call'), callId: text, input: anything, name: text, id: text }),
    z.object({ type: z.literal('tool-call-result'), callId: text, output: anything, id: text }),
] as const;

/**
 * Codex knows only the shared kinds. A `token_count` under `codex` therefore fails the check,
 * while under `acp` it passes and is then dropped quietly.
 */
const codexSchema = z.discriminatedUnion('type', spokenSchemas);
export type CodexData = z.infer<typeof codexSchema>;

/**
 * Contains every Codex kind, which is why one function can turn both dialects into blocks. The
 * task, turn and token kinds are listed although they show nothing: otherwise each of them would
 * count as unreadable.
 */
const acpSchema = z.discriminatedUnion('type', [
    ...spokenSchemas,
    z.object({ type: z.literal('thinking'), text }),
    z.object({
        type: z.literal('tool-result'),
        callId: text,
        output: anything,
        id: text,
        isError: looseFlag,
    }),
    z.object({
        type: z.literal('file-edit'),
        description: text,
        filePath: text,
        diff: looseText,
        oldContent: looseText,
        newContent: looseText,
        id: text,
    }),
    z.object({ type: z.literal('terminal-output'), data: text, callId: text }),
    z.object({ type: z.literal('task_started'), id: text }),
    z.object({ type: z.literal('task_complete'), id: text }),
    z.object({ type: z.literal('turn_aborted'), id: text }),
    z.object({
        type: z.literal('permission-request'),
        permissionId: text,
        toolName: text,
        description: text,
        options: anything,
    }),
    z.object({ type: z.literal('token_count') }),
]);
export type AcpData = z.infer<typeof acpSchema>;

// --- Events

const agentEventSchema = z.discriminatedUnion('type', [
    z.object({ type: z.literal('switch'), mode: z.enum(['local', 'remote']) }),
    z.object({ type: z.literal('message'), message: text }),
    z.object({ type: z.literal('limit-reached'), endsAt: number }),
    z.object({ type: z.literal('ready') }),
    z.object({ type: z.literal('user-message-accepted'), ref: text }),
    z.object({ type: z.literal('user-message-rejected'), ref: text, reason: text }),
]);

// --- The record

const sessionContentSchema = z.object({ type: z.literal('session'), data: RawEnvelopeSchema });

/**
 * `session` content is accepted under the role `agent` as well as under `session`, with the same
 * schema for both.
 */
const agentContentSchema = z.discriminatedUnion('type', [
    z.object({ type: z.literal('output'), data: claudeOutputSchema }),
    z.object({ type: z.literal('event'), id: text, data: agentEventSchema }),
    z.object({ type: z.literal('codex'), data: codexSchema }),
    sessionContentSchema,
    z.object({
        type: z.literal('acp'),
        provider: text,
        data: acpSchema,
    }),
]);

const meta = lenient(loosen(MessageMetaSchema));

/**
 * The rewriting has to come before the union: a bare envelope has no `session` type yet, so the
 * union would reject it. What was rewritten stays in the caller's object even if the check then
 * fails.
 */
export const RawRecordSchema = z.preprocess(
    preprocessMessageContent,
    z.discriminatedUnion('role', [
        z.object({ role: z.literal('user'), content: z.object({ type: z.literal('text'), text }), meta }),
        z.object({ role: z.literal('agent'), content: agentContentSchema, meta }),
        z.object({ role: z.literal('session'), content: sessionContentSchema, meta }),
    ]),
);
export type RawRecord = z.infer<typeof RawRecordSchema>;

// --- Older spellings, put right before the check

type Fields = Record<string, unknown>;

/**
 * Works in place: decrypted records are cached and read again, so a second pass must find nothing left to do.
 */
function preprocessMessageContent(record: unknown): unknown {
    // Anything without readable content goes on unchanged, and the union rejects it.
    if (!isFields(record) || !isFields(record.content)) return record;
    const { role, content } = record;
    // After this the content has the type `session`, so a second pass does not wrap it again.
    if (role === 'session' && isBareEnvelope(content)) {
        record.content = { type: 'session', data: content };
    }
    if (role === 'agent' && content.type === 'output') {
        const message = isFields(content.data) ? content.data.message : undefined;
        if (isFields(message) && Array.isArray(message.content)) {
            // Replaces the list within the cached message. The new blocks carry the underscore
            // spellings, which `toClaudeBlock` returns as they are on the next pass. A content
            // that is a plain text is not touched.
            message.content = message.content.map(toClaudeBlock);
        }
    }
    return record;
}

/** Some computers write the envelope itself where its wrapper belongs. */
export function isBareEnvelope(content: Fields): boolean {
    // The first test keeps a wrapped envelope from being wrapped twice. The others ask for the
    // marks of an envelope, so that other content under this role is left for the check to reject.
    return (
        content.type !== 'session' && typeof content.id === 'string' && typeof content.role === 'string' && !!content.ev
    );
}

/**
 * Only the two spellings with hyphens are translated; all other blocks, even those that are not
 * objects, pass through for the schema to judge.
 */
function toClaudeBlock(block: unknown): unknown {
    if (!isFields(block)) return block;
    if (block.type === 'tool-call') return normalizeToToolUse(block);
    if (block.type === 'tool-call-result') return normalizeToToolResult(block);
    return block;
}

function normalizeToToolUse(block: Fields): Fields {
    // The spread comes first so that the new `type` and `id` win over the block's own. Without a
    // `callId` the `id` is undefined, and the block ends as `other`.
    return { ...block, type: 'tool_use', id: block.callId };
}

function normalizeToToolResult(block: Fields): Fields {
    // Only null or a missing value moves on to the next choice: `output: null` with `content:
    // 'ok'` gives `ok`, but an `output` of `''` stays empty even if there is content.
    const output = block.output ?? block.content ?? '';
    return {
        ...block,
        type: 'tool_result',
        tool_use_id: block.callId,
        // This block only has room for a text or a list, so a structured output is kept as JSON text.
        content: typeof output === 'string' || Array.isArray(output) ? output : JSON.stringify(withoutPictures(output)),
        is_error: block.is_error ?? false,
    };
}
