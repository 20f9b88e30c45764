import type { ToolCall } from '../../agent/dialect';
import { finishedTool } from '../../agent/toolbox';
import type { Turn } from '../../agent/turn';
import { choice, type Scene } from '../scene';

const PROMPT = 'Find the flaky test';

async function sevenCalls(turn: Turn, name: string): Promise<void> {
    const task = finishedTool(name, { description: 'Search the code', prompt: PROMPT }, 'It is login.test');
    await turn.use(task, {
        during: async (within) => {
            await turn.think('Where are the tests?', within);
            for (let call = 1; call <= 7; call++) {
                await turn.use(finishedTool('Read', { file_path: `src/part-${call}.test.ts` }, 'ok'), { within });
            }
            await turn.say('It is login.test.', within);
        },
    });
    await turn.say('The login test is the flaky one.');
}

/** A task within a task. What the inner one did is written down before anybody has heard of its call. */
async function childBeforeParent(turn: Turn): Promise<void> {
    const { dialect, record } = turn.host;
    const outer: ToolCall = {
        id: dialect.callId(),
        name: 'Task',
        input: { description: 'Outer search', prompt: 'Search everywhere' },
    };
    const inner: ToolCall = {
        id: dialect.callId(),
        name: 'Task',
        input: { description: 'Inner search', prompt: 'Search the tests' },
        within: outer,
    };
    await record.append(dialect.text(turn.id, 'Found in the inner search.', inner));
    await turn.pause(1500);
    await record.append([
        ...dialect.toolCall(turn.id, outer),
        ...dialect.toolCall(turn.id, inner),
        ...dialect.toolOutcome(turn.id, inner, { text: 'Found' }),
        ...dialect.toolOutcome(turn.id, outer, { text: 'Found by the inner search' }),
    ]);
}

export const subagent: Scene = {
    name: 'subagent',
    usage: 'claude|envelope|nested',
    help: 'Seven calls inside one task; or a chain that arrives before its parent',
    run: async (computer, [given]) => {
        const kind = choice(given, ['claude', 'envelope', 'nested']);
        const session = await computer.startSession({ harness: kind === 'envelope' ? 'kez' : 'claude' });
        const script =
            kind === 'nested'
                ? childBeforeParent
                : (turn: Turn) => sevenCalls(turn, kind === 'claude' ? 'Task' : 'Agent');
        await session.play(script, `Sub-agents: ${kind}`);
        return `Session ${session.id}`;
    },
};
