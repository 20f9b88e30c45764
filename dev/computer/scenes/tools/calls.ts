/*
 * Keeps a table of scripts, one for each kind of call, and plays the chosen one in a new session.
 * The keys of the table are also the words that the command accepts, so a new entry extends the
 * usage text and the check together. Input and result of the calls are both given here, and some
 * scripts ask for permission first.
 */
import { finishedTool } from '../../agent/toolbox';
import type { Script } from '../../agent/turn';
import { choice, type Scene } from '../scene';

const ASK = { ask: true };

/**
 * Lines are padded to 51 characters, so with their line breaks the 20,000 lines come to 1,039,999
 * characters.
 */
const longOutput = Array.from({ length: 20_000 }, (_, index) => `line ${index + 1} `.padEnd(51, '.')).join('\n');

const SCRIPTS = {
    'use-error': async (turn) => {
        const text = '<tool_use_error>File has not been read yet.</tool_use_error>';
        await turn.use(
            finishedTool('Edit', { file_path: 'a.txt', old_string: 'a', new_string: 'b' }, { text, isError: true }),
        );
    },
    'hidden-asks': async (turn) => {
        await turn.use(finishedTool('Skill', { skill: 'deploy' }, 'Loaded'), ASK);
    },
    chain: async (turn) => {
        const steps = [
            { type: 'read', name: 'a.txt', cmd: 'cat a.txt' },
            { type: 'unknown', cmd: 'rm -r build' },
        ];
        // One request covers two commands: the parsed steps call the first a harmless read, and
        // the second, which deletes, is of unknown type.
        const input = { command: ['bash', '-lc', 'cat a.txt && rm -r build'], parsed_cmd: steps };
        await turn.use(finishedTool('CodexBash', input, 'one'), ASK);
    },
    'subagent-asks': async (turn) => {
        await turn.use(finishedTool('Task', { description: 'Clean up', prompt: 'Remove what is built' }, 'Clean'), {
            during: async (within) => {
                // The request belongs to the inner call, while the task around it does not ask.
                // `ASK` is copied, so the shared object gets no `within`.
                await turn.use(finishedTool('Bash', { command: 'make clean' }, 'Removed'), { ...ASK, within });
            },
        });
    },
    'two-ask': async (turn) => {
        // Both calls start before either is awaited, so two requests can be open together. In a
        // plain loop the second would wait for the first answer.
        await Promise.all(
            ['npm test', 'npm run lint'].map((command) => turn.use(finishedTool('Bash', { command }, 'Passed'), ASK)),
        );
    },
    'shell-control': async (turn) => {
        await turn.use(finishedTool('write_stdin', { session_id: 7, chars: 'yes\n' }, 'Going on'));
        await turn.use(finishedTool('write_stdin', { session_id: 7 }, ''));
        await turn.use(finishedTool('BashOutput', { bash_id: 'server' }, 'Listening on 3000'));
        await turn.use(finishedTool('BashStop', { task_ids: ['server', 'watcher'] }, 'Stopped'));
    },
    'display-table': async (turn) => {
        await turn.use(finishedTool('list_workspaces', {}, 'shop, blog'));
        await turn.use(finishedTool('create_task', { title: 'Mend the login' }, 'Created'));
        await turn.use(finishedTool('workflow_status', { id: 'nightly' }, 'Running'));
        await turn.use(finishedTool('web_fetch', { url: 'https://docs.example/guide' }, '# Guide'));
    },
    'long-output': async (turn) => {
        await turn.use(finishedTool('Bash', { command: 'cat build.log' }, longOutput));
    },
    'removed-comment': async (turn) => {
        // The removed line is an SQL comment that itself begins with `--`. With the minus of the
        // diff before it, it looks like the `---` header of a file.
        const diff = '@@ -1,2 +1 @@\n--- keep for the audit\n select 1;\n';
        // The names hold percent signs on purpose: `100%.md` cannot be decoded as a URL, and
        // `a%20b+c.md` would become another name.
        const changes = {
            'db/audit.sql': { diff },
            'docs/100%.md': { add: { content: 'All of it' } },
            'docs/a%20b+c.md': { add: { content: 'Odd name' } },
        };
        await turn.use(finishedTool('CodexPatch', { changes }, 'Applied'));
    },
} satisfies Record<string, Script>;

type Kind = keyof typeof SCRIPTS;
/**
 * `Object.keys` gives plain strings, so the cast restores the names and promises at least one,
 * which holds while the table is not empty.
 */
export const CALL_KINDS = Object.keys(SCRIPTS) as [Kind, ...Kind[]];

export const calls: Scene = {
    name: 'calls',
    usage: CALL_KINDS.join('|'),
    help: 'Tool calls that are easy to show wrongly, each kind in a session of its own',
    run: async (computer, [given]) => {
        const kind = choice(given, CALL_KINDS);
        const session = await computer.startSession({ title: `Calls: ${kind}` });
        await session.begin(async (turn) => {
            await SCRIPTS[kind](turn);
            await turn.say('That was all.');
        });
        return `Session ${session.id}`;
    },
};
