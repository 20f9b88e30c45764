/*
 * Builds a fixed table of tool calls, each with its input and a ready outcome, for a scene to
 * play. No tool is run and no file is touched: everything is plain data. The folder of the session
 * goes into the paths, so that the inputs point to places inside it. A caller may play an entry
 * with its own outcome, or take only the name and the input and make up another ending.
 */
import type { ToolOutcome } from '../../agent/dialect';
import { PATCH } from './patches';
import { PLAN } from './plan';

/**
 * The outcome belongs to a call that went well. A caller that wants a failure keeps the name and
 * the input and puts an error in its place.
 */
export interface ToolSample {
    name: string;
    input: Record<string, unknown>;
    outcome: ToolOutcome;
}

/** One call of each tool for which clients have a view of its own, and two calls of tools that they do not know. */
export function toolSamples(folder: string): ToolSample[] {
    const file = `${folder}/src/a.txt`;
    // Shared by two samples. The one for request_user_input spreads it into a new object with an
    // id, so the other never sees that id.
    const question = {
        question: 'Which colour?',
        header: 'Colour',
        options: [{ label: 'Red', description: 'warm' }],
        multiSelect: false,
    };
    const todos = [
        { content: 'Read the code', status: 'completed' },
        { content: 'Write the test', status: 'in_progress' },
        { content: 'Clean up', status: 'pending' },
    ];
    // Fills in what a sample leaves out: the text becomes "done" and structured stays undefined.
    // To give a structured result, the text must be given too, since it comes before it.
    const sample = (name: string, input: Record<string, unknown>, text = 'done', structured?: unknown): ToolSample => ({
        name,
        input,
        outcome: { text, structured },
    });
    // A caller that walks through the array plays the calls in this order. Similar actions stand
    // here under several names because their inputs differ in shape: Edit has old_string and
    // new_string at the top, edit has oldText and newText inside toolCall.content, and CodexPatch
    // keys its changes by path.
    return [
        sample('Bash', { command: 'npm test', description: 'Run the tests' }, '12 passed', {
            stdout: '12 passed',
            stderr: '',
        }),
        sample('CodexBash', {
            command: ['bash', '-lc', 'cat src/a.txt'],
            parsed_cmd: [{ type: 'read', name: 'a.txt', cmd: 'cat src/a.txt' }],
        }),
        sample('execute', { toolCall: { title: `ls -la [current working directory ${folder}] (List the files)` } }),
        sample('edit', { toolCall: { content: [{ path: file, oldText: 'two', newText: '2' }] } }),
        sample('read', { locations: [{ path: file }] }),
        sample('Read', { file_path: file }, 'one\ntwo\nthree'),
        sample('Grep', { pattern: 'login' }, 'src/login.ts'),
        sample('Glob', { pattern: '**/*.ts' }, 'src/login.ts'),
        sample('LS', { path: folder }, '- src/\n- README.md'),
        sample('WebFetch', { url: 'https://docs.example/guide' }, '# Guide'),
        sample('WebSearch', { query: 'flaky tests' }, 'Three results'),
        sample('Edit', { file_path: file, old_string: 'two', new_string: '2' }),
        sample('MultiEdit', {
            file_path: file,
            edits: [
                { old_string: 'one', new_string: '1' },
                { old_string: 'two', new_string: '2', replace_all: true },
            ],
        }),
        sample('Write', { file_path: `${folder}/NEW.md`, content: '# New\n' }),
        sample('CodexPatch', { changes: { [file]: { modify: { old_content: 'two\n', new_content: '2\n' } } } }),
        sample('GeminiPatch', { changes: { [`${folder}/b.txt`]: { add: { content: 'new\n' } } } }),
        sample('apply_patch', { patch: PATCH }),
        sample('CodexDiff', { unified_diff: '--- a/a.txt\n+++ b/a.txt\n@@ -1 +1 @@\n-two\n+2\n', path: 'a.txt' }),
        sample('GeminiDiff', { unified_diff: '@@ -1 +1 @@\n-two\n+2\n', filePath: 'a.txt' }),
        sample('TodoWrite', { todos }, 'done', { oldTodos: [], newTodos: todos }),
        sample('Task', { description: 'Search', prompt: 'Find the flaky test' }, 'It is login.test'),
        sample('Agent', { description: 'Search', prompt: 'Find the slow test' }, 'It is login.test'),
        sample('ExitPlanMode', { plan: PLAN }),
        sample('exit_plan_mode', { plan: PLAN }),
        sample('AskUserQuestion', { questions: [question] }),
        sample('request_user_input', { questions: [{ id: 'colour', ...question }] }),
        sample('mcp__jorvi__change_title', { title: 'Every tool' }),
        sample('mcp__files__search', { query: 'login', depth: 3 }, '3 files found'),
        sample('Teleport', { from: 'here', to: { x: 1, y: 2 } }, 'You are there'),
    ];
}
