/*
 * Appends one usage record to the current session, in the form of its dialect. The percentage
 * becomes input tokens: 90 gives 180,000 of 200,000.
 */
import { count, type Scene } from '../scene';

const WINDOW = 200_000;

export const fullContext: Scene = {
    name: 'full-context',
    usage: '[percent]',
    help: 'The agent has used so much of its context: the composer says so from 90, and in red from 95',
    run: async (computer, [given]) => {
        const session = await computer.session();
        // There is no upper limit, so 120 gives 240,000 tokens, more than the window.
        const percent = count(given, 90);
        const usage = { input_tokens: (WINDOW * percent) / 100, output_tokens: 0, context_window: WINDOW };
        await session.record.append(session.dialect.usage(computer.pace.id(), usage));
        return `Session ${session.id} has used ${percent} % of its context`;
    },
};
