/*
 * Goes through the permission requests and forms in the state of the current session and gives
 * them all the same answer, one after the other.
 */
import { choice, type Scene } from '../scene';

export const answer: Scene = {
    name: 'answer',
    usage: 'yes|no',
    help: 'A second phone answers what the current session asks',
    run: async (computer, [given]) => {
        const approved = choice(given, ['yes', 'no']) === 'yes';
        const { answers, record, id } = await computer.session();
        const { requests = {}, communications = {} } = record.state;
        for (const request of Object.keys(requests ?? {})) await answers.answerPermission(request, { approved });
        for (const [question, { form }] of Object.entries(communications ?? {})) {
            // A yes takes the first option of each question, and the word `Yes` where a question
            // has no options. A no cancels the whole form.
            const first = form?.questions.map((asked) => [asked.id, { options: [asked.options[0]?.label ?? 'Yes'] }]);
            await answers.answerForm(
                question,
                approved ? { status: 'answered', answers: Object.fromEntries(first ?? []) } : { status: 'cancelled' },
            );
        }
        return `Session ${id} has its answer`;
    },
};
