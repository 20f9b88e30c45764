/*
 * Turns five texts into records as if they had been typed in the terminal, and appends them to a
 * new session. The texts mix notification and reminder blocks with plain words.
 */
import { ClaudeDialect } from '../../agent/claudeDialect';
import type { Scene } from '../scene';

/**
 * Ends with a line break, so that whatever is joined to it begins on a line of its own. A reminder
 * has no such ending, which is why the fourth text adds one before its plain words.
 */
const notification = (summary: string) =>
    `<task-notification>\n<status>completed</status>\n<summary>${summary}</summary>\n</task-notification>\n`;
const reminder = (text: string) => `<system-reminder>\n${text}\n</system-reminder>`;

export const notes: Scene = {
    name: 'notes',
    help: 'What Claude Code writes in the name of its user, of hooks, a goal and a sub-agent: only real words show',
    run: async (computer) => {
        const session = await computer.startSession({ title: 'Notes' });
        const dialect = new ClaudeDialect({ pace: computer.pace });
        // The fourth text has a request after its blocks. The fifth is a reminder without any
        // notification before it.
        const texts = [
            notification('Stop hook') + reminder('Stop hook blocking error from command "Stop": two tests fail'),
            notification('Goal') + reminder('Goal check-in: «All tests pass» is still active'),
            `${notification('Search the code')}Full transcript available at: /tmp/tasks/search.output`,
            `${notification('Goal')}${reminder('Goal check-in: «All tests pass» is still active')}\nThen mend the footer`,
            reminder('These are my own words'),
        ];
        await session.record.append(texts.flatMap((text) => dialect.typedInTerminal(text)));
        return `Two messages of the user in session ${session.id}`;
    },
};
