/*
 * Checks the pure functions that decide how messages look, without rendering anything. Most cases
 * go through `resolveUserTextLook`, which combines the session's metadata, the parsed text and the
 * state of sending: one table lists messages that must be hidden, the next those that must show,
 * with bubble, note and text to copy. The last two tables cover the wording of agent events and
 * the place of the copy menu.
 */
import { describe, expect, it } from 'vitest';
import type { AgentEvent, UserTextMessage } from '@/sync/transcript/messageTypes';
import type { Metadata } from '@/wire/metadata';
import { user } from '../testing/sampleMessages';
import { agentEventText } from './agentEventText';
import { placeCopyMenu } from './copyMenuPlace';
import { resolveUserTextLook } from './userTextLook';

describe("a user's message", () => {
    // The cast in `lookIn` lets these hold just a few fields. `unnamed` has no flavor, which the
    // check for repeated commands reads as `claude`.
    const sessions = {
        claude: { flavor: 'claude', slashCommands: ['review', 'login'], skills: ['pdf'] },
        unnamed: {},
        codex: { flavor: 'codex' },
        kez: { flavor: 'claude', client: { id: 'kez' } },
    };
    // The fields are spread last, so a row can replace the local id with null, as for a message
    // that did not come from an app.
    const lookIn = (session: keyof typeof sessions, fields: Partial<UserTextMessage>) =>
        resolveUserTextLook(user('u', { localId: 'local', ...fields }), sessions[session] as Metadata);
    const caveat = '<local-command-caveat>Do not answer</local-command-caveat>';
    const chip = (label: string) => ({ kind: 'command', label });

    // The first two rows are commands that the harness has repeated. The second has a
    // `displayText` that is no command, and is still hidden because that check reads `text`. The
    // caveat and the goal confirmation are bookkeeping, and the last row is a command whose two
    // streams are blank once trimmed.
    it.each<[keyof typeof sessions, Partial<UserTextMessage>]>([
        ['claude', { text: ' /compact now', isRepeated: true }],
        ['unnamed', { text: '/goal ship it', displayText: 'Ship it', isRepeated: true }],
        ['codex', { text: caveat, pending: true }],
        ['codex', { text: '<local-command-stdout>Goal set: ship it</local-command-stdout>' }],
        ['claude', { text: '<bash-stdout></bash-stdout><bash-stderr>\n</bash-stderr>', localId: null }],
    ])('is hidden in a %s session: %j', (session, fields) => {
        expect(lookIn(session, fields)).toBeNull();
    });

    // After the fields come the bubble, the note and the text to copy. A `sendError` makes even a
    // repeated command or a caveat show, since the message never reached the harness. The last
    // three texts stay plain: `/login` is not at the start, `/tmp` is no known command, and the
    // element does not open the text.
    it.each<[keyof typeof sessions, Partial<UserTextMessage>, string | null, object | null, string]>([
        ['codex', { text: '/compact' }, null, chip('/compact'), '/compact'],
        ['kez', { text: '/compact' }, null, chip('/compact'), '/compact'],
        ['claude', { text: '/compact' }, null, chip('/compact'), '/compact'],
        ['claude', { text: '/compact', localId: null }, null, chip('/compact'), '/compact'],
        [
            'claude',
            { text: '/compact', isRepeated: true, sendError: 'No connection' },
            null,
            chip('/compact'),
            '/compact',
        ],
        ['claude', { text: '/pdf read it', localId: null }, 'read it', chip('/pdf'), '/pdf read it'],
        ['claude', { text: '<bash-input>ls</bash-input>', localId: null }, null, chip('!ls'), '!ls'],
        [
            'codex',
            { text: '<command-name>/review</command-name>\n<command-args>all of /srv now</command-args>' },
            'all of /srv now',
            chip('/review'),
            '/review all of /srv now',
        ],
        ['codex', { text: '/goal ship it' }, 'ship it', { kind: 'goal' }, 'ship it'],
        ['claude', { text: 'A long prompt', displayText: 'Short' }, 'Short', null, 'Short'],
        ['claude', { text: caveat, sendError: 'No connection' }, caveat, null, caveat],
        ['claude', { text: '' }, null, null, ''],
        ...[
            'Make /login redirect to /home',
            '/tmp is full, clean it up',
            'What is <command-name>/login</command-name>?',
        ].map(
            (text) => ['claude', { text }, text, null, text] as [keyof typeof sessions, object, string, null, string],
        ),
    ])('shows in a %s session: %j', (session, fields, bubble, note, copyText) => {
        // Also fails if the look has an `output`, because `toEqual` overlooks only keys that are
        // undefined.
        expect(lookIn(session, fields)).toEqual({ bubble, note, copyText });
    });

    it('is no message where a command has printed something', () => {
        const look = lookIn('claude', {
            text: '<local-command-stdout>Compacted</local-command-stdout>',
            localId: null,
        });
        expect(look).toEqual({ bubble: null, output: 'Compacted', note: null, copyText: 'Compacted' });
    });

    it('shows as a command while it waits for the relay, even if an earlier one has been repeated since', () => {
        const command = user('u', { localId: 'local', text: '/compact', isRepeated: true });
        // The third argument is `isLate`, which skips the check for a repeated command although
        // `isRepeated` is set.
        expect(resolveUserTextLook(command, null, true)?.note).toEqual(chip('/compact'));
    });
});

// `endsAt` is in seconds, hence the division. The date is built in local time and formatted in
// local time, so it reads 09:05 in any time zone; the dot in the pattern accepts another
// separator.
it.each<[object, RegExp]>([
    [{ type: 'switch', mode: 'local' }, /^Switched to local mode$/],
    [
        { type: 'limit-reached', endsAt: new Date(2030, 0, 1, 9, 5).getTime() / 1000 },
        /^Usage limit reached until 09.05/,
    ],
    [{ type: 'limit-reached', endsAt: 1e20 }, /until unknown time$/],
    [{ type: 'riddle' }, /^Unknown event$/],
])('the event %j reads %s', (event, text) => {
    expect(agentEventText(event as AgentEvent)).toMatch(text);
});

// The first two rows are one point apart. With y = 64 the top is 64 - 44 - 8 = 12, which just
// meets the margin; with y = 63 it would be 11, so the menu goes below, to 63 + 40 + 8 = 111. In
// the third row 1508 is capped at 800 - 44 - 12 = 744. In the last, 56 - 152 is negative, so the
// left margin of 12 holds.
it.each([
    ['above, right edges in line', { x: 200, y: 64, width: 180, height: 40 }, { top: 12, left: 228 }],
    ['below, where there is no room above', { x: 200, y: 63, width: 180, height: 40 }, { top: 111, left: 228 }],
    ['inside the window', { x: 0, y: -500, width: 400, height: 2000 }, { top: 744, left: 236 }],
    ['off the left edge', { x: 16, y: 300, width: 40, height: 40 }, { top: 248, left: 12 }],
])('the copy menu stands %s', (_, anchor, place) => {
    expect(placeCopyMenu(anchor, { width: 400, height: 800 })).toEqual(place);
});
