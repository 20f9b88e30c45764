import { isHiddenToolCall } from '@/components/tools/words/knownTools';
import type { AgentTextMessage, Message } from '@/sync/transcript/messageTypes';

/** Whether the agent says this to the user. Thinking and blank texts do not count. */
export function isSpokenText(message: Message): message is AgentTextMessage {
    return message.kind === 'agent-text' && !message.isThinking && /\S/.test(message.text);
}

export function isInvisibleMessage(message: Message): boolean {
    if (message.kind === 'agent-text') return !isSpokenText(message);
    return message.kind === 'tool-call' && isHiddenToolCall(message.tool);
}
