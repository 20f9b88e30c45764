/*
 * Starts a session with the chosen harness and brings it into one state. What differs is how long
 * the scene waits: "thinking" is left running in the background, while "unread" waits until its
 * text has been said. "permission" and "question" begin a turn that needs something from the user.
 */
import { isHarness } from '@/constants/harnesses';
import { choice, type Scene } from '../scene';
import { askForm, DATABASE_FORM } from '../tools/questions';

const STATES = ['waiting', 'thinking', 'permission', 'question', 'stopped', 'unread'] as const;

export const session: Scene = {
    name: 'session',
    usage: 'waiting|thinking|permission|question|stopped|unread [harness]',
    help: 'A new session in one of the states that the lists show; watch "unread" from another screen',
    run: async (computer, [given, harness = 'claude']) => {
        const state = choice(given, STATES);
        // Checked before the start, so a mistyped harness leaves no session behind.
        if (!isHarness(harness)) throw new Error(`No such harness: ${harness}`);
        const next = await computer.startSession({ harness, title: `A session that is ${state}` });
        switch (state) {
            case 'waiting':
                break;
            case 'thinking':
                // The turn stays open, so waiting for it would keep the scene from answering.
                void next.play(async (turn) => {
                    await turn.think('This takes a while.');
                    await turn.stay();
                });
                break;
            case 'permission':
                await next.begin(async (turn) => {
                    // With "ask" the command needs a permission, which nobody gives here, so the
                    // request is left for the phone.
                    await turn.use(next.toolbox.run('git fetch', 'Get the newest commits'), { ask: true });
                });
                break;
            case 'question':
                await next.begin((turn) => askForm(turn, DATABASE_FORM));
                break;
            case 'stopped':
                next.die();
                break;
            case 'unread':
                await next.play(async (turn) => {
                    // Leaves three seconds to go to another screen, since the text should arrive
                    // while the session is not in view.
                    await turn.pause(3000);
                    await turn.say('Something new to read.');
                });
        }
        return `Session ${next.id}`;
    },
};
