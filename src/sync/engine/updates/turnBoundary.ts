import { fieldsOf } from '@/utils/values/fields';
import { isBareEnvelope } from '../../transcript/rawRecord';

/** Whether a decrypted record begins or ends a turn of the agent, in any dialect. Null when it does neither. */
export function turnBoundary(record: unknown): 'start' | 'end' | null {
    const { role, content: rawContent } = fieldsOf(record);
    const content = fieldsOf(rawContent);
    const isBare = role === 'session' && isBareEnvelope(content);
    const data = isBare ? content : fieldsOf(content.data);
    switch (isBare ? 'session' : content.type) {
        case 'session':
            return SESSION_EVENTS.get(fieldsOf(data.ev).t) ?? null;
        case 'acp':
        case 'codex':
            return AGENT_EVENTS.get(data.type) ?? null;
        default:
            return null;
    }
}

/** By the kind of a record, which nobody has checked yet: it may be any value. */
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
