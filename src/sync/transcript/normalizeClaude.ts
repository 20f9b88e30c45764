import { fieldsOf } from '@/utils/values/fields';
import { agentMessage, type RecordFields } from './agentMessage';
import type { MessageMeta, NormalizedBlock, NormalizedMessage } from './messageTypes';
import type { ClaudeBlock, ClaudeOutput } from './rawRecord';

type ToolResult = Extract<ClaudeBlock, { type: 'tool_result' }>;

/** Turns a Claude Code output record into a transcript message, or nothing when it has none to show. */
export function normalizeClaudeOutput(
    record: RecordFields,
    data: ClaudeOutput,
    meta: MessageMeta | undefined,
): NormalizedMessage | undefined {
    if (data.isMeta || data.isCompactSummary) return undefined;
    const { uuid } = data;
    const parentUUID = data.parentUuid ?? null;
    const isSidechain = data.isSidechain ?? false;

    if (data.type === 'result') {
        if (!data.result) return undefined;
        const answer: NormalizedBlock = { type: 'text', text: data.result, uuid: uuid ?? record.id, parentUUID };
        return agentMessage(record, [answer], { meta });
    }
    if (data.type === 'system' || data.type === 'summary' || !uuid) return undefined;

    const origin = { uuid, parentUUID };
    if (data.type === 'assistant') {
        const content = data.message.content.flatMap((block) => spokenBlock(block, origin));
        return agentMessage(record, content, { isSidechain, meta, usage: data.message.usage });
    }

    const said = data.message.content;
    if (typeof said !== 'string') {
        const content = said
            .filter((block) => block.type === 'tool_result')
            .map((block) => resultBlock(block, data.toolUseResult, origin));
        return agentMessage(record, content, { isSidechain, meta });
    }
    if (isSidechain) {
        return agentMessage(record, [{ type: 'sidechain', uuid, prompt: said }], { isSidechain });
    }
    return { ...record, role: 'user', isSidechain, content: { type: 'text', text: said }, claudeUuid: uuid };
}

function spokenBlock(block: ClaudeBlock, origin: { uuid: string; parentUUID: string | null }): NormalizedBlock[] {
    switch (block.type) {
        case 'text':
        case 'thinking':
            return [{ ...block, ...origin }];
        case 'tool_use': {
            const { input } = block;
            const { description } = fieldsOf(input);
            const described = typeof description === 'string' ? description : null;
            return [{ ...block, type: 'tool-call', input, description: described, ...origin }];
        }
        case 'tool_result':
            return [];
    }
}

function resultBlock(
    block: ToolResult,
    toolUseResult: unknown,
    origin: { uuid: string; parentUUID: string | null },
): NormalizedBlock {
    const { content, permissions } = block;
    const text = typeof content === 'string' ? content : (content[0]?.text ?? '');
    return {
        ...block,
        type: 'tool-result',
        // The record's own result has structure; the block only holds what the model was told.
        content: toolUseResult || text,
        is_error: block.is_error ?? false,
        permissions,
        ...origin,
    };
}
