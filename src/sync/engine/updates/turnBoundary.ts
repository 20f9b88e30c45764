import { type Fields, fieldsOf } from '@/utils/values/fields';
import { isBareEnvelope } from '../../transcript/rawRecord';

/** Whether a decrypted record begins or ends a turn of the agent, in any dialect. Null when it does neither. */
export function turnBoundary(record: unknown): 'start' | 'end' | null {
    const { type, data } = eventOf(record);
    switch (type) {
        case 'session':
            return SESSION_EVENTS.get(fieldsOf(data.ev).t) ?? null;
        case 'acp':
        case 'codex':
            return AGENT_EVENTS.get(data.type) ?? null;
        default:
            return null;
    }
}

/** When the record was written, by the clock of the agent's computer. 0 in a dialect that does not tell. */
export function writtenAt(record: unknown): number {
    const { time } = eventOf(record).data;
    return typeof time === 'number' ? time : 0;
}

function eventOf(record: unknown): { type: unknown; data: Fields } {
    const { role, content: rawContent } = fieldsOf(record);
    const content = fieldsOf(rawContent);
    const isBare = role === 'session' && isBareEnvelope(content);
    return isBare ? { type: 'session', data: content } : { type: content.type, data: fieldsOf(content.data) };
}

/** By the kind of a record. The key is `unknown`, because the kind has not been checked and may be any value. */
type Boundaries = ReadonlyMap<unknown, 'start' | 'end'>;

const SESSION_EVENTS: Boundaries = new Map([
    ['turn-start', 'start'],
    ['turn-end', 'end'],
]);

const AGENT_EVENTS: Boundaries = new Map([
    ['task_started', 'start'],
    ['task_complete', 'end'],
    ['turn_aborted', 'end'],
]);
