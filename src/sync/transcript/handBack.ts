import { trimIdent } from '@/utils/strings/trimIdent';
import { fieldsOf } from '@/utils/values/fields';
import { agentMessage, type RecordFields } from './agentMessage';
import { wordsOfResult } from './claudeResults';
import type { NormalizedMessage } from './messageTypes';
import type { ClaudeOutput } from './rawRecord';

const [OPENING, CLOSING] = ['<agent-message', '</agent-message>'];
const INTRODUCTION = 'The report follows:\n';

/**
 * Some sub-agents in the background hand their report over by a message in the main conversation. It becomes the last
 * thing that the sub-agent says. Undefined for every other record.
 */
export function handedBackReport(record: RecordFields, data: ClaudeOutput): NormalizedMessage | undefined {
    if (data.type !== 'user') return undefined;
    const { kind, from, handback } = fieldsOf(data.origin);
    if (kind !== 'peer' || handback !== true || typeof from !== 'string' || !from) return undefined;
    const words = wordsOfResult(data.message.content);
    const start = words.indexOf('\n', words.indexOf(OPENING)) + 1;
    const end = words.lastIndexOf(CLOSING);
    const message = words.slice(start, end < start ? undefined : end);
    const introduction = message.indexOf(INTRODUCTION);
    const text = trimIdent(introduction < 0 ? message : message.slice(introduction + INTRODUCTION.length));
    const origin = { uuid: data.uuid ?? record.id, parentUUID: data.parentUuid ?? null };
    return agentMessage(record, [{ type: 'text', text, ...origin }], { isSidechain: true, agentId: from });
}
