// Folds a recorded transcript and prints it as a person would read it.
// Usage: node scripts/run.mjs dev/transcript.ts [recording.jsonl]
// A recording holds one message a line, as it is after decryption: {id, seq, localId, createdAt, content}. A line
// {agentState} gives the session's agent state.
import { readFileSync } from 'node:fs';
import { compareByAge } from '@/sync/transcript/messageSortKey';
import type { AgentEvent, Message, NormalizedMessage, ToolCall } from '@/sync/transcript/messageTypes';
import { normalizeRawMessage } from '@/sync/transcript/normalizeRawMessage';
import { stringifyToolCommand } from '@/sync/transcript/reducer/events';
import { createReducer, reducer } from '@/sync/transcript/reducer/reducer';
import { type AgentState, AgentStateSchema } from '@/wire/agentState';

/**
 * The loop only gathers, and one reducer call folds everything afterwards. An agent state
 * therefore applies to the whole recording, wherever its line stands.
 */
const records: NormalizedMessage[] = [];
let agentState: AgentState | undefined;
for (const line of readFileSync(process.argv[2] ?? 'dev/transcripts/everyDialect.jsonl', 'utf8').split('\n')) {
    if (!line.trim()) continue;
    const entry = JSON.parse(line);
    // A later agent state replaces an earlier one entirely. A state that does not fit the schema
    // ends the run with an error.
    if (entry.agentState) agentState = AgentStateSchema.parse(entry.agentState);
    else {
        const { id, localId = null, createdAt, content, seq } = entry;
        const record = normalizeRawMessage(id, localId, createdAt, content, seq);
        // Normalizing may yield nothing for a record, and such a record leaves no trace in the
        // output.
        if (record) records.push(record);
    }
}

const { messages, todos, usage } = reducer(createReducer(), records, agentState);
// The arguments are swapped because compareByAge by itself puts the newest first, while a person
// reads from the oldest down.
messages.sort((left, right) => compareByAge(right, left));
console.log(messages.flatMap(linesOf).join('\n'));
if (todos) {
    console.log('\nTo do');
    for (const { content, status } of todos) console.log(`  ${status.padEnd(12)} ${content}`);
}
if (usage) console.log(`\nContext: ${usage.contextSize} of ${usage.contextWindow ?? 'unknown'} tokens`);

function linesOf(message: Message): string[] {
    switch (message.kind) {
        case 'user-text': {
            // A send error wins over the waiting mark when a message has both.
            const fate = message.sendError ? ` (not sent: ${message.sendError})` : message.pending ? ' (waiting)' : '';
            return indent('You    ', `${message.displayText ?? message.text}${fate}`);
        }
        case 'agent-text':
            return indent(message.isThinking ? 'Thinks ' : 'Agent  ', message.text);
        case 'agent-event':
            return [`     — ${lineOf(message.event)} —`];
        case 'tool-call':
            // Each level of sub-agents adds seven spaces, so work two levels down starts fourteen
            // spaces further in.
            return [...linesOfCall(message.tool), ...message.children.flatMap(linesOf).map((line) => `       ${line}`)];
    }
}

function indent(speaker: string, text: string): string[] {
    // Continuation lines get as many spaces as the speaker is wide, so they line up under the
    // first line's text.
    return text.split('\n').map((line, index) => (index === 0 ? speaker : ' '.repeat(speaker.length)) + line);
}

function lineOf(event: AgentEvent): string {
    switch (event.type) {
        case 'switch':
            return event.mode === 'remote' ? 'Driven from the phone' : 'Driven from the terminal';
        case 'message':
            return event.message;
        case 'limit-reached':
            // The event counts in seconds and Date in milliseconds, hence the factor of 1000.
            return `Usage limit reached until ${new Date(event.endsAt * 1000).toISOString()}`;
    }
}

function linesOfCall({ name, title, description, input, state, result, permission }: ToolCall): string[] {
    const { command }: { command?: unknown } = typeof input === 'object' && input !== null ? input : {};
    // The first of these that is neither null nor undefined names the call, so an empty title
    // still hides the description.
    const what = stringifyToolCommand(command) ?? title ?? description ?? JSON.stringify(input);
    const asked = permission ? `, permission ${permission.status}` : '';
    const outcome = typeof result === 'string' ? result : JSON.stringify(result);
    // The loose comparison catches null and undefined alike. An empty string is still a result and
    // prints a bare arrow.
    return [`  [${state}${asked}] ${name}: ${what}`, ...(result == null ? [] : indent('       → ', outcome))];
}
