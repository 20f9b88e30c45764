import { isLaunchReceipt } from '@/sync/transcript/launchReceipt';
import type { Message, ToolCall } from '@/sync/transcript/messageTypes';
import { fieldsOf } from '@/utils/values/fields';
import { trimmedText } from './inputValues';
import { toolResultText } from './toolResults';

/** Results that only tell that the sub-agent has begun, or that its report comes by another way. */
const NO_ANSWER = /^(Async agent launched successfully|This agent's report was delivered to you as a message)/;
/** What the harness adds for the agent that has asked. */
const FIGURES = /\nagentId: [^\n]*\n<usage>[\s\S]*$/;

function answerIn(result: unknown): string | undefined {
    if (isLaunchReceipt(result)) return undefined;
    const { handbackReport, content } = fieldsOf(result);
    const report = trimmedText(fieldsOf(handbackReport).text);
    const told = typeof result === 'string' ? result : Array.isArray(content) ? toolResultText(content) : undefined;
    return report ?? (told && !NO_ANSWER.test(told) ? trimmedText(told.replace(FIGURES, '')) : undefined);
}

function lastWords(messages: readonly Message[]): string | undefined {
    for (const message of [...messages].reverse()) {
        // Some sub-agents hand their report over by a last call, and no text follows.
        if (message.kind === 'tool-call' && message.tool.name === 'SubagentHandback') {
            const report = trimmedText(fieldsOf(message.tool.input).message);
            if (report) return report;
        }
        if (message.kind === 'agent-text' && !message.isThinking && message.text.trim()) return message.text;
    }
    return undefined;
}

/**
 * What a sub-agent has found: the result of its call or, where that does not hold it, the last thing that the sub-agent
 * has said.
 */
export function getSubagentAnswer(
    { name, state, result }: Pick<ToolCall, 'name' | 'state' | 'result'>,
    messages: readonly Message[],
): string | undefined {
    if (state !== 'completed' || !(name === 'Task' || name === 'Agent' || messages.length > 0)) return undefined;
    return answerIn(result) ?? lastWords(messages);
}
