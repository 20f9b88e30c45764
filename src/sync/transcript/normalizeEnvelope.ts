/*
 * Maps one validated session envelope to one transcript message, or to undefined for events that
 * show nothing. A guard first drops agent envelopes that belong to no turn, then the fields shared
 * by the results are built once, and the switch on the event's kind adds the content. Spoken text
 * loses its leading notes before the roles part, and an agent's visible words also pass through
 * codexWords.
 */
import { agentMessage } from './agentMessage';
import { stripLeadingNotes } from './claudeNotes';
import { readCodexResult } from './codexResults';
import { codexWords } from './codexWords';
import type { MessageMeta, NormalizedBlock, NormalizedMessage } from './messageTypes';
import type { RawEnvelope } from './rawEnvelope';
import { withoutPictures } from './withoutPictures';

type FileEvent = Extract<RawEnvelope['ev'], { t: 'file' }>;

/**
 * Turns an envelope of the session protocol into a transcript message, with the envelope's own id and time. Undefined if
 * it has nothing to show.
 */
export function normalizeSessionEnvelope(
    envelope: RawEnvelope,
    localId: string | null,
    meta: MessageMeta | undefined,
): NormalizedMessage | undefined {
    const { id, time: createdAt, ev, turn, usage, claudeUuid, codexItemId } = envelope;
    // Harnesses report token counts in a service message without words.
    const usageOnly = envelope.role === 'agent' && ev.t === 'service' && ev.text.trim() === '' && !!usage;
    const receipt = ev.t === 'user-message-accepted' || ev.t === 'user-message-rejected';
    // An empty turn counts like an absent one. Token counts and receipts pass without a turn, and
    // envelopes from the user need none.
    if (envelope.role === 'agent' && !turn && !usageOnly && !receipt) return undefined;

    // User messages and events keep isSidechain false, even with a subagent in the envelope; agent
    // messages take the value from told.
    const base = { id, localId, createdAt, isSidechain: false, meta };
    // The sub-agent's id stands in as the parent, which is what ties these blocks to its work.
    const origin = { uuid: id, parentUUID: envelope.subagent ?? null };
    const told = { isSidechain: !!envelope.subagent, meta, usage, turn };
    const byAgent = (...content: NormalizedBlock[]) => agentMessage(base, content, told);

    switch (ev.t) {
        case 'turn-start':
        case 'start':
        case 'stop':
            return undefined;
        case 'user-message-accepted':
            return { ...base, role: 'event', content: { type: ev.t, ref: ev.ref } };
        case 'user-message-rejected':
            return { ...base, role: 'event', content: { type: ev.t, ref: ev.ref, reason: ev.reason } };
        case 'turn-end':
            // The status is not carried over: a turn that failed also ends as ready.
            return { ...base, role: 'event', content: { type: 'ready' }, turn };
        case 'service':
            // With nothing but token counts the content stays empty, and the usage travels in
            // told.
            return usageOnly ? byAgent() : byAgent({ type: 'text', text: ev.text, ...origin });
        case 'tool-call-start':
            return byAgent({
                type: 'tool-call',
                id: ev.call,
                name: ev.name || 'unknown',
                title: ev.title,
                input: ev.args,
                description: ev.description,
                ...origin,
            });
        case 'tool-call-end': {
            const { content, hasFailed } = readCodexResult(ev.result ?? null);
            // The agent's own isError wins, even when it is false; hasFailed decides where isError
            // is absent.
            return byAgent({
                type: 'tool-result',
                tool_use_id: ev.call,
                content: withoutPictures(content),
                is_error: ev.isError ?? hasFailed,
                ...origin,
            });
        }
        // Every file is shown as a finished tool call, even if the user attached it.
        case 'file':
            // Call and result share the envelope's id, which pairs them, so the result needs a
            // uuid of its own: e1 gives e1:result.
            return byAgent(
                {
                    type: 'tool-call',
                    id,
                    name: 'file',
                    input: { ref: ev.ref, name: ev.name, size: ev.size, ...(ev.image && { image: ev.image }) },
                    description: describeFile(ev),
                    ...origin,
                },
                {
                    type: 'tool-result',
                    tool_use_id: id,
                    content: null,
                    is_error: false,
                    uuid: `${id}:result`,
                    parentUUID: id,
                },
            );
        case 'text': {
            const text = stripLeadingNotes(ev.text);
            // Text that was blank from the start is unchanged here and goes on; only text emptied
            // by removing notes is dropped.
            if (text !== ev.text && text.trim() === '') return undefined;
            if (envelope.role === 'user') {
                const { author } = envelope;
                return { ...base, role: 'user', content: { type: 'text', text }, claudeUuid, codexItemId, author };
            }
            const block: NormalizedBlock = ev.thinking
                ? { type: 'thinking', thinking: text, ...origin }
                : { type: 'text', text: codexWords(text), ...origin };
            // Calls agentMessage directly because byAgent does not pass on the two ids of the
            // record.
            return agentMessage(base, [block], { ...told, claudeUuid, codexItemId });
        }
    }
}

/**
 * The image's measurements decide the wording, not the MIME type: "Attached image: a.png
 * (640x480)".
 */
function describeFile({ name, image }: FileEvent): string {
    return image ? `Attached image: ${name} (${image.width}x${image.height})` : `Attached file: ${name}`;
}
