import { knownTools } from '@/components/tools/knownTools';
import type { AgentTextMessage, Message } from '@/sync/transcript/messageTypes';
import { ownEntry } from '@/utils/ownEntry';

export function awaitsPermission(message: Message): boolean {
    return message.kind === 'tool-call' && message.tool?.permission?.status === 'pending';
}

/** What the agent says to the person: not its thinking, and not nothing. */
export function isSpokenText(message: Message): message is AgentTextMessage {
    return message.kind === 'agent-text' && !message.isThinking && /\S/.test(message.text);
}

/** A hidden tool shows for as long as it asks: otherwise the agent would wait for an answer that nobody can give. */
export function isInvisibleMessage(message: Message): boolean {
    if (message.kind === 'agent-text') return !isSpokenText(message);
    if (message.kind !== 'tool-call') return false;
    return ownEntry(knownTools, message.tool?.name)?.hidden === true && !awaitsPermission(message);
}
