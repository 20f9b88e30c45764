/*
 * Plays the same samples three times within one turn: with their own outcomes, then as errors,
 * then as calls that are only begun. The turn stays open after that, so the last calls have no
 * result.
 */
import { finishedTool } from '../../agent/toolbox';
import type { Scene } from '../scene';
import { toolSamples } from './toolSamples';

export const tools: Scene = {
    name: 'tools',
    help: 'Every tool that has a view: completed, failed, and running until the turn is stopped',
    run: async (computer) => {
        const session = await computer.startSession({
            title: 'Every tool',
        });
        const samples = toolSamples(session.path);
        // Not awaited, because the turn stays open at its end: awaiting it would hold back the
        // line that the scene returns.
        void session.play(async (turn) => {
            for (const { name, input, outcome } of samples) await turn.use(finishedTool(name, input, outcome));
            await turn.say('Now the same with failures.');
            for (const { name, input } of samples) {
                await turn.use(finishedTool(name, input, { text: `${name} failed: no such file`, isError: true }));
            }
            await turn.say('And now they all run at once.');
            for (const { name, input } of samples) await turn.begin(name, input);
            await turn.stay();
        });
        return `${samples.length} tools in session ${session.id}`;
    },
};
