/*
 * Checks how `parseLocalCommandMessage` sorts raw transcript texts into kinds, and when
 * `isUserSlashCommandEcho` takes a text for a command sent from an app. The first table holds
 * texts that are recognised or stripped of elements, the second those that come back untouched. A
 * test between the tables for the two functions feeds the parser a huge input.
 */
import { expect, it } from 'vitest';
import { isUserSlashCommandEcho, type LocalCommandMessage, parseLocalCommandMessage } from './localCommands';

const caveat = '<local-command-caveat>Do not answer</local-command-caveat>';
const output = (text: string) => `<local-command-stdout>${text}</local-command-stdout>`;
/**
 * The space after the name checks that the name is trimmed as well as freed of its slash. With
 * empty `args` the result must have no arguments.
 */
const echo = (name: string, args: string) =>
    `<command-message>working</command-message>\n<command-name>/${name} </command-name>\n<command-args>${args}</command-args>`;
const compact = { kind: 'command-run', commandName: 'compact' } as const;

// Escapes are undone in a single pass, so `&amp;lt;` ends as `&lt;` and goes no further. A bare
// `&` or angle bracket means that nothing was escaped, so `a && echo &amp;` stays as typed; the
// two shell streams are judged separately. Of two command names the first wins, and words left
// outside the elements make the result plain text.
it.each<[string, LocalCommandMessage]>([
    [` ${caveat}\n`, { kind: 'caveat' }],
    [output(' GOAL set:  ship it '), { kind: 'goal-confirmation', goal: 'ship it' }],
    [output('Goal set: '), { kind: 'output', text: 'Goal set:' }],
    [output(' try \u001B[1m/compact\u001B[22m '), { kind: 'output', text: 'try /compact' }],
    [output(''), { kind: 'output', text: '' }],
    ['<bash-input> git log /tmp </bash-input>', { kind: 'shell-run', command: 'git log /tmp' }],
    [output('(no content)'), { kind: 'output', text: '' }],
    [
        '<local-command-stderr>Error: \u001B[31mNothing\u001B[39m to compact </local-command-stderr>',
        { kind: 'output', text: 'Error: Nothing to compact' },
    ],
    [
        '<bash-input>a &amp;&amp; b &gt; &quot;&amp;lt;&quot;</bash-input>',
        { kind: 'shell-run', command: 'a && b > "&lt;"' },
    ],
    ['<bash-input>a && echo &amp;</bash-input>', { kind: 'shell-run', command: 'a && echo &amp;' }],
    ['<bash-stdout>a\nb\n</bash-stdout><bash-stderr></bash-stderr>', { kind: 'output', text: 'a\nb' }],
    [
        '<bash-stdout>&lt;p&gt;</bash-stdout><bash-stderr>1 < 2 &amp;</bash-stderr>',
        { kind: 'output', text: '<p>\n1 < 2 &amp;' },
    ],
    [
        '<bash-stdout></bash-stdout><bash-stderr>no /such file\n</bash-stderr>',
        { kind: 'output', text: 'no /such file' },
    ],
    [
        '<bash-stdout><bash-stderr></bash-stdout><bash-stderr>b</bash-stderr>',
        { kind: 'output', text: '<bash-stderr>\nb' },
    ],
    [' /compact\n', compact],
    ['/my_plugin:do-it  one\ntwo ', { kind: 'command-run', commandName: 'my_plugin:do-it', args: 'one\ntwo' }],
    ['/goal', { kind: 'command-run', commandName: 'goal' }],
    ['/Goal  ship it', { kind: 'goal-run', goal: 'ship it' }],
    [
        'see /usr/bin and\n/review  it /now',
        { kind: 'command-run', commandName: 'review', args: 'see /usr/bin and it /now' },
    ],
    [echo('compact', ''), compact],
    [echo('model', ' large '), { kind: 'command-run', commandName: 'model', args: 'large' }],
    [echo('goal', 'ship it'), { kind: 'goal-run', goal: 'ship it' }],
    [`${echo('compact', '')}<command-name>other</command-name>`, compact],
    [`${echo('compact', '')} and more`, { kind: 'text', text: 'and more' }],
])('%j', (text, parsed) => {
    expect(parseLocalCommandMessage(text)).toEqual(parsed);
});

// Near misses. In `/usr/bin` a slash follows the first name, in `1/2` no space precedes the slash,
// and `2nd` does not begin with a letter. The result keeps even the outer spaces, because the
// parser returns the text it was given and not its trimmed copy.
it.each([
    ' /usr/bin ',
    '1/2',
    '/2nd',
    `${caveat} and more`,
    '<command-name></command-name>',
    '<command-args>x</command-args>',
    '<bash-stdout>a</bash-stdout> and more',
])('%j stays as it is', (text) => {
    expect(parseLocalCommandMessage(text)).toEqual({ kind: 'text', text });
});

it('reads megabytes of tags that never close', () => {
    // That is 300,000 tags of 14 characters, or 4.2 million in all. A search to the end for each
    // tag would take quadratic time; `takeElements` stops at the first tag without a closing one.
    const unclosed = '<command-args>'.repeat(300_000);
    expect(parseLocalCommandMessage(`<command-name>x</command-name>${unclosed}`)).toEqual({
        kind: 'text',
        text: unclosed,
    });
});

// A path in the middle of a text passes here, since this function does not know which commands
// exist; `userTextLook` asks that separately. Printed output fails although it mentions a command,
// because its parsed kind is `output`.
it.each([
    [' /goal ', true, true],
    ['look in /tmp for it', true, true],
    ['/compact', false, false],
    [output('try /compact now'), true, false],
    ['<command-name>/compact</command-name>', true, false],
])('%j (local id: %s) is a command from an app: %s', (text, hasLocalId, isEcho) => {
    expect(isUserSlashCommandEcho(text, hasLocalId)).toBe(isEcho);
});
