import { fieldsOf } from '@/utils/values/fields';
import { agentMessage, type RecordFields } from './agentMessage';
import type { NormalizedMessage } from './messageTypes';

/**
 * Each entry of a sub-agent's work names the one before it, and some of them show nothing: lines for the agent alone,
 * or kinds that this app does not know. What follows such an entry still finds its way through this link.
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
