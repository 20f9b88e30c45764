/*
 * Turns one decrypted record into the message shape that transcripts use. `RawRecordSchema` first
 * checks the record, correcting older spellings in place, and then the role and the content type
 * choose the path: Claude output and session envelopes go to normalizers of their own, while Codex
 * and ACP data become a single block through `acpBlock`. A record that fails the check, or throws
 * on the way, ends as a console warning and `undefined`.
 */
import { fieldsOf } from '@/utils/values/fields';
import { agentMessage, type RecordFields } from './agentMessage';
import { readCodexResult } from './codexResults';
import { codexWords } from './codexWords';
import type { NormalizedBlock, NormalizedMessage } from './messageTypes';
import { normalizeClaudeOutput } from './normalizeClaude';
import { normalizeSessionEnvelope } from './normalizeEnvelope';
import { type AcpData, type CodexData, type RawRecord, RawRecordSchema } from './rawRecord';
import { showsNothing, sidechainLink } from './sidechainLink';
import { withoutPictures } from './withoutPictures';

/**
 * Reads one decrypted record, whichever agent or app wrote it. `record` is null if it could not be decrypted. Returns
 * undefined for a record that is unreadable, of an unknown kind or without anything to show. `seq` is the record's
 * number in the session, if known: it keeps records of the same moment in order.
 */
export function normalizeRawMessage(
    id: string,
    localId: string | null,
    createdAt: number,
    record: unknown,
    seq?: number,
): NormalizedMessage | undefined {
    const fields = { id, localId, createdAt };
    const read = readWhole(fields, record);
    // The link is sought in `record` itself, not in the parsed copy. `readWhole` has to run first,
    // because its check may already have rewritten parts of `record` in place. If there is no link
    // either, the result stays what `readWhole` gave.
    const message = showsNothing(read) ? (sidechainLink(fields, record) ?? read) : read;
    if (message && seq !== undefined) message.seq = seq;
    return message;
}

function readWhole(fields: RecordFields, record: unknown): NormalizedMessage | undefined {
    try {
        const parsed = RawRecordSchema.safeParse(record);
        // An `undefined` from `normalizeRecord` leaves here without a warning: the record was
        // understood but has nothing to show. Only a failed check or an exception reaches the
        // warning below.
        if (parsed.success) return normalizeRecord(fields, parsed.data);
    } catch {
        // For example a record that is nested too deeply for the stack. Only this record is lost, not the page that it
        // came with.
    }
    console.warn(`Unrecognized message type: ${kindOf(record)} (id: ${fields.id})`);
    return undefined;
}

/**
 * Prefers the inner kind, since the outer one is often just a wrapper: `{ type: 'acp', data: {
 * type: 'plan' } }` gives `plan`, and without an inner type it gives `acp`. This runs on records
 * that failed the check, so nothing about their shape may be assumed.
 */
function kindOf(record: unknown): string {
    const content = fieldsOf(fieldsOf(record).content);
    const kind = fieldsOf(content.data).type || content.type;
    return typeof kind === 'string' && kind ? kind : 'unknown';
}

function normalizeRecord(fields: RecordFields, { role, content, meta }: RawRecord): NormalizedMessage | undefined {
    if (role === 'user') return { ...fields, role, isSidechain: false, content, meta };
    switch (content.type) {
        case 'session': {
            // An envelope has an id and a time of its own, so only `localId` is handed on. The
            // time of the record is kept beside them as `storedAt`.
            const message = normalizeSessionEnvelope(content.data, fields.localId, meta);
            if (message) message.storedAt = fields.createdAt;
            return message;
        }
        case 'output':
            return normalizeClaudeOutput(fields, content.data, meta);
        case 'event':
            return { ...fields, role: 'event', isSidechain: false, content: content.data };
        case 'codex':
        case 'acp': {
            const block = acpBlock(fields.id, content.data);
            // Without a block there is no message at all, rather than an empty one.
            return block && agentMessage(fields, [block], { meta });
        }
    }
}

/** Codex speaks a part of the agent client protocol. */
function acpBlock(recordId: string, data: AcpData | CodexData): NormalizedBlock | undefined {
    // Neither dialect names a parent in its schema, so every block is a root.
    const parentUUID = null;
    switch (data.type) {
        case 'message':
        case 'reasoning':
            return { type: 'text', text: codexWords(data.message), uuid: recordId, parentUUID };
        case 'thinking':
            return { type: 'thinking', thinking: data.text, uuid: recordId, parentUUID };
        case 'tool-call':
            // `id` is the call's `callId`, which the result repeats as `tool_use_id`; that pairs
            // the two. `data.id` differs between call and result and only serves as `uuid`.
            return {
                type: 'tool-call',
                id: data.callId,
                name: data.name || 'unknown',
                // Codex hands its patch over as a text alone.
                input:
                    data.name === 'apply_patch' && typeof data.input === 'string' ? { input: data.input } : data.input,
                description: null,
                uuid: data.id,
                parentUUID,
            };
        // An edit has no `callId`, so its own id serves both as call id and as `uuid`.
        case 'file-edit': {
            const { filePath, description, diff, oldContent, newContent, id } = data;
            const input = { filePath, description, diff, oldContent, newContent };
            return { type: 'tool-call', id, name: 'file-edit', input, description, uuid: id, parentUUID };
        }
        case 'permission-request':
            return {
                type: 'tool-call',
                id: data.permissionId,
                name: data.toolName,
                input: data.options || {},
                description: data.description,
                uuid: recordId,
                parentUUID,
            };
        case 'tool-result':
        case 'tool-call-result': {
            // The output itself can tell of a failure, so a result counts as failed if either its
            // flag or its output says so. Only `tool-result` has the flag.
            const { content, hasFailed } = readCodexResult(data.output);
            return {
                type: 'tool-result',
                tool_use_id: data.callId,
                content: withoutPictures(content),
                is_error: (data.type === 'tool-result' && data.isError) || hasFailed,
                uuid: data.id,
                parentUUID,
            };
        }
        case 'terminal-output':
            return {
                type: 'tool-result',
                tool_use_id: data.callId,
                content: data.data,
                is_error: false,
                uuid: recordId,
                parentUUID,
            };
        // These pass the check but show nothing, so they vanish without a warning.
        case 'task_started':
        case 'task_complete':
        case 'turn_aborted':
        case 'token_count':
            return undefined;
    }
}
