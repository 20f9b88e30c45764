/*
 * Takes an idle session into plan mode by one call and shows the plan by a second, which asks for
 * permission. The answer decides the agent's last words. The same plan also serves the permission
 * scene.
 */
import { finishedTool } from '../../agent/toolbox';
import type { Scene } from '../scene';

export const PLAN = `# Make sign-in quicker

1. **Measure** where the time goes
2. Ask the server once instead of three times
   - keep the token
   - refresh it in the background
3. Prove it with a test

\`\`\`ts
const token = await login({ name, password });
\`\`\`
`;

export const plan: Scene = {
    name: 'plan',
    help: 'The agent enters plan mode, shows a plan and waits for its answer',
    run: async (computer) => {
        const session = await computer.idleSession();
        await session.begin(async (turn) => {
            await turn.use(finishedTool('EnterPlanMode', {}, 'Entered plan mode'));
            await turn.think('A plan first, then the work.');
            const approved = await turn.use(finishedTool('ExitPlanMode', { plan: PLAN }, 'Plan approved'), {
                ask: true,
            });
            // The mode is read after the answer has come, so the sentence tells the mode of that
            // moment and not the one at the start.
            await turn.say(
                approved ? `I begin with the first step, in mode "${session.mode}".` : 'What should change?',
            );
        });
        return `Session ${session.id} shows a plan`;
    },
};
