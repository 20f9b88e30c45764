/*
 * Builds the tool calls that the gallery draws. The constants at the top are inputs and results
 * shared by several samples, each turns one input into a sample per tool name, and callOf makes a
 * full ToolCall out of a sample. The order matters when the module loads: children already calls
 * callOf, and sampleCalls needs children, each and the constants before it.
 */
import type { Message, ToolCall } from '@/sync/transcript/messageTypes';

interface SampleCall extends Pick<ToolCall, 'name' | 'input' | 'result'> {
    /**
     * Messages of the calls made inside this one. Only the Task sample has them.
     */
    children?: Message[];
}

export const FOLDER = '/home/ada/shop';
const FILE = `${FOLDER}/src/login.ts`;

const before = 'export function login(name: string) {\n    return request(name, { tries: 1 });\n}\n';
/**
 * A string pattern replaces the first match only. If the text in before changes, this must still
 * find "tries: 1", or the edit has no difference.
 */
const after = before.replace('tries: 1', 'tries: 3');
const edit = { file_path: FILE, old_string: before, new_string: after };
/**
 * Counts 3 old lines and 2 new ones. The first removed line is an SQL comment, "-- only the active
 * ones", which looks like a file header once its minus is put before it.
 */
const hunk =
    '@@ -1,3 +1,2 @@\n--- only the active ones\n-select * from users;\n+select id from users;\n order by id;\n';
/**
 * 200 lines without a final newline. The last sample adds that.
 */
const lines = Array.from({ length: 200 }, (_, index) => `export const step${index + 1} = ${index + 1};`).join('\n');
const plan = '## Make sign-in quicker\n1. **Measure** where the time goes\n2. Ask the server once, in `login.ts`';
const command = 'npm test -- --grep "login" && echo $HOME';
const streams = { stdout: '> shop@1.0.0 test\n\n12 passed, 1 skipped', stderr: 'warning: slow test "login"' };
/**
 * One envelope with an edit that also moves its file, an added file and a deleted one. The per
 * cent sign in "100%.md" starts no valid URL escape.
 */
const envelope = `*** Begin Patch
*** Update File: src/session.ts
*** Move to: src/account/session.ts
@@ function refresh() {
-    return token;
+    return await token;
*** Add File: docs/100%.md
+# All of it
*** Delete File: old.txt
*** End Patch`;
/**
 * One entry for each of three statuses, so that a single list shows them side by side.
 */
const todos = [
    { content: 'Read the code', status: 'completed' },
    { content: 'Write the test', status: 'in_progress' },
    { content: 'Clean up', status: 'pending' },
];
const options = [{ label: 'Red', description: 'Warm, and hard to miss' }, { label: 'Blue' }];
/**
 * The first question takes one answer and has an option without a description. The second sets
 * multiSelect.
 */
const questions = [
    { header: 'Colour', question: 'Which colour should the button have?', options },
    { header: 'Sizes', question: 'Which sizes?', options: [{ label: 'Small' }, { label: 'Large' }], multiSelect: true },
];

/**
 * The tool name becomes the callId too, so two samples with one name would share an id. Fields in
 * more win over the defaults, even where they are undefined: { result: undefined } clears the
 * result of the sample.
 */
export function callOf(sample: SampleCall, more?: Partial<ToolCall>): ToolCall {
    const { name, input, result } = sample;
    // The call seems 7 seconds old at the moment it is built, so a call built again on a later
    // render has a later time.
    const times = { createdAt: Date.now() - 7000, startedAt: null, completedAt: null };
    return { callId: name, name, input, result, state: 'completed', description: null, ...times, ...more };
}

const children = Array.from({ length: 7 }, (_, index): Message => {
    // Of the indexes 0 to 6, the first five are completed, 5 has failed and 6 still runs.
    const state = index === 6 ? 'running' : index === 5 ? 'error' : 'completed';
    const tool = callOf({ name: 'Read', input: { file_path: `src/part-${index + 1}.test.ts` } }, { state });
    return { kind: 'tool-call', id: `child-${index}`, localId: null, createdAt: 0, tool, children: [] };
});

/**
 * Splits at single spaces: 'Read read' gives two samples, which share the same input and result
 * objects, so a reader must not change them. Without a third argument the result is 'Done', but a
 * null, as for LS, is kept.
 */
const each = (names: string, input: unknown, result: unknown = 'Done'): SampleCall[] =>
    names.split(' ').map((name) => ({ name, input, result }));

/** A call of every tool that the app knows or has a view for, and of some that it does not know. */
export const sampleCalls: readonly SampleCall[] = [
    ...each('Bash GeminiBash shell', { command }, streams),
    ...each(
        'CodexBash',
        { command: ['bash', '-lc', 'cat a.txt'], parsed_cmd: [{ type: 'read', name: 'a.txt', cmd: 'cat a.txt' }] },
        '',
    ),
    ...each('execute', { toolCall: { title: `ls -la [current working directory ${FOLDER}] (List the files)` } }),
    ...each('write_stdin', { session_id: 7, chars: 'yes\n' }),
    ...each('Read read', { file_path: FILE, locations: [{ path: FILE }] }, before),
    ...each('Grep Glob search', { pattern: 'login' }, 'src/login.ts'),
    ...each('LS', { path: FOLDER }, null),
    ...each('WebFetch', { url: 'https://docs.example/guide' }),
    ...each('WebSearch', { query: 'flaky tests' }),
    ...each('NotebookRead NotebookEdit', { notebook_path: `${FOLDER}/sales.ipynb` }),
    ...each('Edit search_replace', edit),
    ...each('MultiEdit', {
        file_path: FILE,
        edits: [edit, { old_string: 'name', new_string: 'user', replace_all: true }],
    }),
    ...each('Write', { file_path: `${FOLDER}/NEW.md`, content: '# New\nWith one line.\n' }),
    ...each('edit', { toolCall: { content: [{ path: FILE, oldText: before, newText: after }] } }),
    ...each('apply_patch', { patch: envelope, workdir: FOLDER }),
    ...each('CodexPatch GeminiPatch', { changes: { [`${FOLDER}/db/users.sql`]: { diff: hunk } } }),
    ...each('CodexDiff GeminiDiff', { unified_diff: `--- a/users.sql\n+++ b/users.sql\n${hunk}` }),
    {
        name: 'Task',
        input: { description: 'Find the flaky test', prompt: 'Search the tests' },
        result: 'It is login.test',
        children,
    },
    ...each('Agent', { description: 'Find the slow test', prompt: 'Time the tests' }),
    ...each('TodoWrite', { todos }, { oldTodos: [], newTodos: todos }),
    ...each('ExitPlanMode exit_plan_mode', { plan }),
    ...each('AskUserQuestion request_user_input', { questions }),
    ...each('file', { ref: 'none', name: 'screenshot.png', image: { width: 1200, height: 600 } }),
    ...each('CodexReasoning GeminiReasoning think change_title Skill ToolSearch tool_search', { title: 'Weighing it' }),
    ...each('list_workspaces mcp__files__search teleport', { query: 'login', depth: 3 }, { found: 3 }),
    ...each('write', { file_path: `${FOLDER}/steps.ts`, content: `${lines}\n` }),
];
