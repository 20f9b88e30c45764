/*
 * Offers a form with two questions and a function that puts a form to the user. The function
 * begins a tool call, sends the form under that call's id, and finishes the call with the answer.
 */
import type { AgentForm } from '@/wire/agentState';
import type { Turn } from '../../agent/turn';

/**
 * The first question allows one of the listed options and nothing else; the second allows several,
 * and words of the user's own.
 */
export const DATABASE_FORM: AgentForm = {
    questions: [
        {
            id: 'db',
            header: 'Database',
            question: 'Which one shall I use?',
            options: [{ label: 'Postgres', description: 'is there already' }, { label: 'SQLite' }],
            multiSelect: false,
            allowCustom: false,
        },
        {
            id: 'tables',
            header: 'Tables',
            question: 'Which tables do you need?',
            options: [{ label: 'Users' }, { label: 'Orders' }, { label: 'Visits' }],
            multiSelect: true,
            allowCustom: true,
        },
    ],
};

/** The agent asks by a form, not by a permission request, and continues with whatever the user answers. */
export async function askForm(turn: Turn, form: AgentForm, kind = 'form'): Promise<void> {
    const call = await turn.begin('request_user_input', { questions: form.questions });
    const answer = await turn.host.answers.askForm(call.id, { kind, form }, turn.signal);
    const text = answer.status === 'answered' ? JSON.stringify(answer.answers) : 'The user did not answer.';
    // A cancelled form ends the call as an error, with a sentence in place of the answers.
    await turn.finish(call, { text, isError: answer.status === 'cancelled' });
    await turn.say(answer.status === 'answered' ? 'Thank you, I go on with that.' : 'Then I choose myself.');
}
