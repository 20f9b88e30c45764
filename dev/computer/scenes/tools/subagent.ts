/*
 * Plays the work of sub-agents in four variants, which differ in the name of the task or in the
 * order of its records. Work belongs to a task when the task's call is handed along as `within`.
 * `sevenCalls` works while the task is open, `inBackground` goes on after it has ended, and
 * `childBeforeParent` appends the records itself to put them in an unusual order.
 */
import type { ToolCall } from '../../agent/dialect';
import { finishedTool } from '../../agent/toolbox';
import type { Turn } from '../../agent/turn';
import { choice, type Scene } from '../scene';

const PROMPT = 'Find the flaky test';

/**
 * The name is the only difference between `claude` and `envelope` here; the scene also starts them
 * on different harnesses.
 */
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

/**
 * The sub-agent works in the background, so its call ends before its work does. One record of that work never reaches
 * the relay.
 */
async function inBackground(turn: Turn): Promise<void> {
    const input = { description: 'Search the code', prompt: PROMPT };
    // The call returned here still serves as `within` after it is finished, which lets later work
    // be tied to a task that has ended.
    const within = await turn.begin('Agent', input);
    const structured = { status: 'async_launched', ...input };
    await turn.finish(within, { text: 'Async agent launched successfully.', structured });
    await turn.say('I go on while it searches.');
    for (let call = 1; call <= 4; call++) {
        await turn.use(finishedTool('Read', { file_path: `src/part-${call}.test.ts` }, 'ok'), { within });
        // The record is made but not appended, unlike those in `childBeforeParent`, so the gap
        // falls between the second and third of four reads.
        if (call === 2) turn.host.dialect.text(turn.id, 'Half of it.', within);
    }
    await turn.say('It is login.test.', within);
}

/** A task within a task. A record of the inner task's work reaches the relay before the calls of both tasks. */
async function childBeforeParent(turn: Turn): Promise<void> {
    const { dialect, record } = turn.host;
    // Both calls are made as plain objects first, because their ids must be known before either
    // call is in the record.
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
    // This text names the inner task, which in turn names the outer one, and neither has been
    // recorded yet.
    await record.append(dialect.text(turn.id, 'Found in the inner search.', inner));
    await turn.pause(1500);
    // The outer call opens before the inner one and ends after it, so the late records are nested
    // properly among themselves.
    await record.append([
        ...dialect.toolCall(turn.id, outer),
        ...dialect.toolCall(turn.id, inner),
        ...dialect.toolOutcome(turn.id, inner, { text: 'Found' }),
        ...dialect.toolOutcome(turn.id, outer, { text: 'Found by the inner search' }),
    ]);
}

export const subagent: Scene = {
    name: 'subagent',
    usage: 'claude|envelope|nested|background',
    help: 'Seven calls inside one task; a chain that arrives before its parent; or work in the background, with a gap',
    run: async (computer, [given]) => {
        const kind = choice(given, ['claude', 'envelope', 'nested', 'background']);
        const session = await computer.startSession({ harness: kind === 'envelope' ? 'kez' : 'claude' });
        const scripts = {
            claude: (turn: Turn) => sevenCalls(turn, 'Task'),
            envelope: (turn: Turn) => sevenCalls(turn, 'Agent'),
            nested: childBeforeParent,
            background: inBackground,
        };
        // None of these scripts asks the user anything, so the scene can wait for the whole turn.
        await session.play(scripts[kind], `Sub-agents: ${kind}`);
        return `Session ${session.id}`;
    },
};
