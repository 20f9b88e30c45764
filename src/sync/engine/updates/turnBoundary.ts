import { fieldsOf } from '@/utils/fields';
import { isBareEnvelope } from '../../transcript/rawRecord';

/** Whether a decrypted record begins or ends a turn of the agent, in any dialect. Null when it does neither. */
export function turnBoundary(record: unknown): 'start' | 'end' | null {
    const { role, content: rawContent } = fieldsOf(record);
    const content = fieldsOf(rawContent);
    const isBare = role === 'session' && isBareEnvelope(content);
    const data = isBare ? content : fieldsOf(content.data);
    switch (isBare ? 'session' : content.type) {
        case 'session':
            return boundaries[`session ${fieldsOf(data.ev).t}`] ?? null;
        case 'acp':
        case 'codex':
            return boundaries[`agent ${data.type}`] ?? null;
        default:
            return null;
    }
}

const boundaries: Record<string, 'start' | 'end' | undefined> = {
    'session turn-start': 'start',
    'session turn-end': 'end',
    'agent task_started': 'start',
    'agent task_complete': 'end',
    'agent turn_aborted': 'end',
};
