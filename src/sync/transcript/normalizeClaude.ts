import { fieldsOf } from '@/utils/values/fields';
import { agentMessage, type RecordFields } from './agentMessage';
import { stripLeadingNotes } from './claudeNotes';
import { withBackgroundNote, wordsOfResult } from './claudeResults';
import { handedBackReport } from './handBack';
import type { MessageMeta, NormalizedBlock, NormalizedMessage } from './messageTypes';
import type { ClaudeBlock, ClaudeOutput } from './rawRecord';
import { isRefusal, isStop } from './refusals';
import { isSaidByPerson, isSaidByProgram, queuedWords, withoutPasteTags } from './typedWords';
import { withoutPictures } from './withoutPictures';

type ToolResult = Extract<ClaudeBlock, { type: 'tool_result' }>;

/** Claude Code writes this itself, in the agent's name, after a turn that was cut off. */
const NO_ANSWER = 'No response requested.';

/** Turns a Claude Code output record into a transcript message. Undefined if the record has nothing to show. */
export function normalizeClaudeOutput(
    record: RecordFields,
    data: ClaudeOutput,
    meta: MessageMeta | undefined,
): NormalizedMessage | undefined {
    const report = handedBackReport(record, data);
    if (report) return report;
    if (data.isMeta || data.isCompactSummary) return undefined;
    const { uuid } = data;
    const parentUUID = data.parentUuid ?? null;
    const isSidechain = data.isSidechain ?? !!data.agentId;
    const agentId = (isSidechain && data.agentId) || undefined;

    if (data.type === 'result') {
        if (!data.result || data.result.trim() === NO_ANSWER) return undefined;
        const origin = { uuid: uuid ?? record.id, parentUUID };
        const answer: NormalizedBlock = { type: 'text', text: data.result, endsTurn: true, ...origin };
        // Mostly these are the agent's last words once more.
        return { ...agentMessage(record, [answer], { meta }), mayRepeat: true };
    }
    if (data.type === 'system' || data.type === 'summary') return undefined;
    if (data.type === 'assistant') {
        if (!uuid) return undefined;
        const origin = { uuid, parentUUID };
        const { model, content: blocks, stop_reason, usage } = data.message;
        const endsTurn = stop_reason === 'end_turn';
        const content = blocks
            .filter((block) => !(model === '<synthetic>' && block.type === 'text' && block.text.trim() === NO_ANSWER))
            .flatMap((block) => spokenBlock(block, origin, endsTurn));
        return agentMessage(record, content, { isSidechain, agentId, meta, usage });
    }

    if (data.type === 'attachment') {
        const words = queuedWords(data.attachment);
        const typed = words?.trim() ? personsMessage(record, data, words) : undefined;
        // The queue also holds what was sent from an app, and the transcript has that already.
        return typed && { ...typed, mayRepeat: true };
    }

    const said = data.message.content;
    const words =
        typeof said === 'string' ? said : wordsAmong(said, (isSidechain && !parentUUID) || isSaidByPerson(data));
    if (words === undefined) {
        // A tool's result counts even if its entry has no uuid. Otherwise the call would seem to run for ever.
        const origin = { uuid: uuid ?? record.id, parentUUID };
        const content = resultsAmong(said).map((block) => resultBlock(block, data.toolUseResult, origin));
        return uuid || content.length > 0 ? agentMessage(record, content, { isSidechain, agentId, meta }) : undefined;
    }
    const prompt = personsMessage(record, data, words);
    // In blocks, the words of a person may have come from an app as well.
    return prompt && typeof said !== 'string' && isSaidByPerson(data) ? { ...prompt, mayRepeat: true } : prompt;
}

/** What is said in the person's name. Undefined if none of it is theirs. */
function personsMessage(
    record: RecordFields,
    data: Extract<ClaudeOutput, { type: 'user' | 'attachment' }>,
    words: string,
): NormalizedMessage | undefined {
    const { uuid, parentUuid, agentId } = data;
    const isSidechain = data.isSidechain ?? !!agentId;
    const text = stripLeadingNotes(words);
    if (!uuid || (text !== words && text === '')) return undefined;
    if (isSidechain) {
        const prompt: NormalizedBlock = {
            type: 'sidechain',
            uuid,
            prompt: text,
            ...(parentUuid && { parentUUID: parentUuid }),
        };
        return agentMessage(record, [prompt], { isSidechain, agentId: agentId || undefined });
    }
    // What stands behind a note was typed by somebody, whoever the note is from.
    if (text === words && data.type === 'user' && isSaidByProgram(data)) return undefined;
    return {
        ...record,
        role: 'user',
        isSidechain,
        content: { type: 'text', text: withoutPasteTags(text) },
        claudeUuid: uuid,
    };
}

const resultsAmong = (said: string | ClaudeBlock[]): ToolResult[] =>
    typeof said === 'string' ? [] : said.filter((block) => block.type === 'tool_result');

/** An editor tells the agent which file is open, in a block of its own beside what was typed. */
const EDITOR_NOTE = /^\s*<ide_\w+>/;

/**
 * The text of a list of blocks, if the list is known to be a prompt or also holds a picture or an editor's note. A text
 * beside those was typed by somebody at the computer. Any other list holds what the harness says in the user's name, for
 * example that the user has interrupted it.
 */
function wordsAmong(said: ClaudeBlock[], isPrompt: boolean): string | undefined {
    const hasPicture = said.some((block) => block.type === 'other' && fieldsOf(block.block).type === 'image');
    const texts = said.flatMap((block) => (block.type === 'text' ? block.text : []));
    const words = texts.filter((text) => !EDITOR_NOTE.test(text));
    const isTyped = hasPicture || isPrompt || words.length < texts.length;
    if (!isTyped || said.some((block) => block.type === 'tool_result')) return undefined;
    return words.join('\n') || undefined;
}

function spokenBlock(
    block: ClaudeBlock,
    origin: { uuid: string; parentUUID: string | null },
    endsTurn: boolean,
): NormalizedBlock[] {
    switch (block.type) {
        case 'text':
            return [{ ...block, ...origin, ...(endsTurn && { endsTurn }) }];
        case 'thinking':
            // Some models send their thoughts sealed, and only this block's signature holds them.
            return block.thinking ? [{ ...block, ...origin }] : [];
        case 'tool_use': {
            const { input } = block;
            const { description } = fieldsOf(input);
            const described = typeof description === 'string' ? description : null;
            return [{ ...block, type: 'tool-call', input, description: described, ...origin }];
        }
        case 'tool_result':
        case 'other':
            return [];
    }
}

function resultBlock(
    block: ToolResult,
    toolUseResult: unknown,
    origin: { uuid: string; parentUUID: string | null },
): NormalizedBlock {
    const text = wordsOfResult(block.content);
    const mayHaveFailed = block.is_error !== false;
    const isStopped = mayHaveFailed && isStop(text);
    const isRefused = !isStopped && (toolUseResult === 'User rejected tool use' || (mayHaveFailed && isRefusal(text)));
    const hasNotRun = isStopped || isRefused;
    return {
        ...block,
        type: 'tool-result',
        // The record's own result has structure; the block only holds what the model was told.
        content: hasNotRun ? text : withBackgroundNote(withoutPictures(toolUseResult), text) || text,
        is_error: hasNotRun || (block.is_error ?? false),
        ...(isRefused && { isRefused }),
        ...origin,
    };
}
