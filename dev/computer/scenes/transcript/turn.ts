/*
 * Plays a whole turn in an idle session: the agent thinks, makes ten tool calls with a remark in
 * between, and ends with an answer that offers options. Some calls come from the toolbox of the
 * session, the others bring a fixed outcome with them.
 */
import { finishedTool } from '../../agent/toolbox';
import type { Scene } from '../scene';

export const turn: Scene = {
    name: 'turn',
    help: 'A prompt, ten tool calls, an answer with options, and the usage',
    run: async (computer) => {
        const session = await computer.idleSession();
        // Appended before the turn is played, so that the prompt stands ahead of all that the
        // agent writes.
        await session.record.append([
            { role: 'user', content: { type: 'text', text: 'Find out why the login test fails' }, meta: {} },
        ]);
        await session.play(async (turn) => {
            await turn.think('I should look at the test and at what it calls.');
            const { toolbox } = session;
            await turn.use(toolbox.look('git log --oneline -5', 'See the last commits'));
            // These five reads, three looks, one Grep and one Glob make the ten calls that the
            // help and the returned line speak of.
            for (const path of ['README.md', 'package.json', 'src/login.ts', 'src/login.test.ts', 'src/a.txt']) {
                await turn.use(toolbox.read(path));
            }
            await turn.say('The test has no server to talk to.');
            await turn.use(toolbox.look('git status --short', 'See what has changed'));
            // The pattern is a regular expression, so the bracket needs a backslash, which is
            // doubled in the string.
            await turn.use(finishedTool('Grep', { pattern: 'fetch\\(' }, 'src/login.ts:8'));
            await turn.use(finishedTool('Glob', { pattern: '**/*.test.ts' }, 'src/login.test.ts'));
            await turn.use(toolbox.look('git diff --stat', 'See how much'));
            // The options are part of the text of the answer, in a block after an empty line, and
            // not a call of their own.
            await turn.say(
                'The login test needs a stand-in for the server.\n\n<options>\n    <option>Write one</option>\n    <option>Skip the test</option>\n</options>',
            );
        }, 'Fix the login test');
        return `Ten tool calls in session ${session.id}`;
    },
};
