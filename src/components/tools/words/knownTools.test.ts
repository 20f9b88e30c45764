/*
 * Checks the title and subtitle that the catalogue derives from a call's input, and when calls of
 * a hidden tool show. Each row of the table goes through `call` into a context whose root is
 * `/repo`, which is why the expected paths are short.
 */
import { expect, test } from 'vitest';
import { asking, call, metadata } from '../testing/calls';
import { getKnownToolTitle, isHiddenToolCall, knownTools } from './knownTools';

/**
 * Holds both sources of a path, so the result shows which one a tool asks first: `Read` takes
 * `file_path`, `read` takes the location.
 */
const twoSources = { file_path: '/repo/file', locations: [{ path: '/repo/location' }] };
const read = { type: 'read', name: '/repo/a', cmd: 'c'.repeat(60) };
/**
 * The new side is `/dev/null`, so the file's name can only come from the `---` line.
 */
const deletion = '--- a/src/old.py\n+++ /dev/null\n@@ -1 +0,0 @@\n-x\n';

// The columns are name, input, title and subtitle. A row without a subtitle expects undefined,
// which is also what a tool without `extractSubtitle` yields.
test.each<[string, unknown, string, string?]>([
    ['Read', twoSources, 'file'],
    ['read', twoSources, 'location'],
    ['Grep', { pattern: 'a' }, 'grep(pattern: a)'],
    ['WebFetch', { url: 'https://docs.example:8443/a' }, 'docs.example'],
    ['WebFetch', { url: 'docs.example/a' }, 'Fetch URL'],
    ['MultiEdit', { file_path: '/repo/a', edits: [1] }, 'a'],
    ['MultiEdit', { file_path: '/repo/a', edits: [1, 2] }, 'a (2 edits)'],
    ['CodexBash', { parsed_cmd: [read] }, 'a', `${'c'.repeat(50)}...`],
    ['CodexBash', { parsed_cmd: [read, read] }, 'Terminal', read.cmd],
    ['edit', { toolCall: { title: 'Mend a.md' }, path: '/repo/b' }, 'b'],
    ['edit', { toolCall: { title: '/repo/title' } }, '/repo/title'],
    ['edit', { input: [{ path: '/repo/a' }], path: '/repo/b' }, 'a'],
    ['execute', { toolCall: { title: 'make [current working directory /repo] (Build)' } }, 'make', 'Build'],
    ['CodexPatch', { changes: { '/repo/src/a': {}, b: {}, c: {} } }, 'Update file', 'a and 2 more'],
    ['GeminiPatch', { changes: {} }, 'Update file'],
    ['CodexDiff', { unified_diff: '+++ b/src/main.py\n+++ b/other' }, 'Current file changes', 'main.py and 1 more'],
    ['GeminiDiff', { unified_diff: deletion }, 'Current file changes', 'old.py'],
    ['AskUserQuestion', { questions: [] }, 'Question', '0 questions'],
    ['request_user_input', { input: { questions: [{ header: 'Colour', question: 'Which?' }] } }, 'Colour', 'Which?'],
])('%s with %j', (name, input, title, subtitle) => {
    const context = { tool: call(name, input), metadata };
    expect([getKnownToolTitle(context), knownTools.get(name)?.extractSubtitle?.(context)]).toEqual([title, subtitle]);
});

test('a hidden tool shows for as long as it waits for permission', () => {
    const calls = [
        call('Skill'),
        call('Skill', {}, asking),
        call('Skill', {}, { permission: { id: 'a', status: 'approved' } }),
    ];
    // Only the pending call shows; once approved, it is hidden again like the one that never
    // asked.
    expect(calls.map(isHiddenToolCall)).toEqual([true, false, true]);
});
