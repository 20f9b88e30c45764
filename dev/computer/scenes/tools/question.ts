/*
 * Lets an agent question the user in one of five ways, in an idle session. The way `ask` puts the
 * questions into the input of a tool call, and the other four go through `askForm`, with a
 * different form or a different kind. Each case returns its promise, so the turn lasts until the
 * answer has been dealt with.
 */
import { finishedTool } from '../../agent/toolbox';
import type { Turn } from '../../agent/turn';
import { choice, type Scene } from '../scene';
import { askForm, DATABASE_FORM } from './questions';

/** Asks as Claude Code does: the questions are the input of a tool that waits for permission. */
async function askThroughTool(turn: Turn): Promise<void> {
    // One question takes a single option and the other several, so one call shows both ways of
    // choosing.
    const questions = [
        {
            question: 'Which colour?',
            header: 'Colour',
            options: [
                { label: 'Red', description: 'warm' },
                { label: 'Blue', description: 'calm' },
            ],
            multiSelect: false,
        },
        {
            question: 'Which sizes?',
            header: 'Sizes',
            options: [
                { label: 'Small', description: 'fits everywhere' },
                { label: 'Large', description: 'can be read from afar' },
            ],
            multiSelect: true,
        },
    ];
    // The agent quotes the text of the outcome, so its reply shows what came back. Without an
    // outcome it gives up the matter.
    const answered = await turn.use(finishedTool('AskUserQuestion', { questions }, '', 'question'));
    await turn.say(answered ? `Good: ${answered.text}` : 'Then I leave it as it is.');
}

export const question: Scene = {
    name: 'question',
    usage: 'ask|form|free-text|mixed|unknown',
    help: 'The agent asks: by its own tool, by a form with choices, without options, with both, or in an unknown way',
    run: async (computer, [given]) => {
        const session = await computer.idleSession();
        const kind = choice(given, ['ask', 'form', 'free-text', 'mixed', 'unknown']);
        await session.begin((turn) => {
            switch (kind) {
                case 'ask':
                    return askThroughTool(turn);
                case 'form':
                    return askForm(turn, DATABASE_FORM);
                case 'free-text':
                    // With no options to choose from, the user can only write an answer.
                    return askForm(turn, {
                        questions: [{ id: 'why', header: 'Reason', question: 'Why do you need it?', options: [] }],
                    });
                case 'mixed':
                    // Three questions in one form: the two with options, then one without options
                    // that may be left unanswered.
                    return askForm(turn, {
                        questions: [
                            ...DATABASE_FORM.questions,
                            { id: 'else', header: 'More', question: 'Anything else?', options: [], required: false },
                        ],
                    });
                case 'unknown':
                    // The form is the same as for `form`; only the kind differs, which replaces
                    // the default of `askForm`.
                    return askForm(turn, DATABASE_FORM, 'riddle');
            }
        });
        return `Session ${session.id} waits for an answer`;
    },
};
