/*
 * Appends the traces of three slash commands and three shell commands to an idle session, in one
 * go. Each trace is a run of text records in the role of the user, with the markup inside the
 * text. A slash command gives three records and a shell command two, so fifteen are written for
 * six commands.
 */
import type { TranscriptRecord } from '../../agent/dialect';
import type { Scene } from '../scene';

const written = (text: string): TranscriptRecord => ({ role: 'user', content: { type: 'text', text }, meta: {} });

/** What Claude Code writes into the transcript when somebody runs a slash command in its terminal. */
const echo = (name: string, args: string, output: string) =>
    [
        '<local-command-caveat>The messages below come from a local command. Do not answer them.</local-command-caveat>',
        `<command-name>/${name}</command-name>\n<command-message>${name}</command-message>\n<command-args>${args}</command-args>`,
        `<local-command-stdout>${output}</local-command-stdout>`,
    ].map(written);

/**
 * The ampersand must be replaced first. Otherwise the ampersands that the other two replacements
 * bring in would be escaped a second time.
 */
const escaped = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');

/** What Claude Code writes into the transcript when somebody runs a shell command in its terminal. */
const shellEcho = (command: string, stdout: string, stderr = '') =>
    [
        `<bash-input>${escaped(command)}</bash-input>`,
        `<bash-stdout>${escaped(stdout)}</bash-stdout><bash-stderr>${escaped(stderr)}</bash-stderr>`,
    ].map(written);

export const commandEchoes: Scene = {
    name: 'command-echoes',
    help: 'Commands typed at the computer as the harness writes them back, with their output: chips, a goal, and nothing of the markup',
    run: async (computer) => {
        const session = await computer.idleSession();
        // The samples differ in what is empty: compact has no arguments, review no output, touch
        // neither stdout nor stderr, and cat only stderr. The output of compact also carries the
        // terminal codes for dim text and back.
        await session.record.append([
            ...echo('compact', '', '\u001B[2mCompacted the conversation\u001B[22m'),
            ...echo('review', 'only the login', ''),
            ...echo('goal', 'All tests pass', 'Goal set: All tests pass'),
            ...shellEcho('ls', 'cart.ts\ntotals_of_all_carts_since_the_shop_was_opened_without_returns_2.ts\n'),
            ...shellEcho('touch notes.md && git add .', ''),
            ...shellEcho('cat cart', '', 'cat: cart: No such file or directory\n'),
        ]);
        return `Six commands in session ${session.id}`;
    },
};
