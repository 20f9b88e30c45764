import { fieldsOf } from '@/utils/values/fields';
import { agentMessage, type RecordFields } from './agentMessage';
import type { NormalizedMessage } from './messageTypes';

/**
 * A stand-in for an entry of a sub-agent's work that shows nothing, such as a line for the agent alone or an entry of
 * an unknown kind. Each entry names the one before it, so without this link the entries after it would lose their
 * connection to the sub-agent's work.
 */
export function sidechainLink(record: RecordFields, rawRecord: unknown): NormalizedMessage | undefined {
    const { data } = fieldsOf(fieldsOf(rawRecord).content);
    const { isSidechain, agentId, uuid, parentUuid } = fieldsOf(data);
    if (isSidechain !== true || typeof uuid !== 'string' || !uuid) return undefined;
    const parentUUID = typeof parentUuid === 'string' ? parentUuid : null;
    const more = { isSidechain, agentId: typeof agentId === 'string' ? agentId : undefined };
    return agentMessage(record, [{ type: 'link', uuid, parentUUID }], more);
}

export function showsNothing(message: NormalizedMessage | undefined): boolean {
    return !message || (message.role === 'agent' && message.isSidechain && message.content.length === 0);
}
