/*
 * Exercises the session helpers of one module through a namespace import: state, relative times,
 * shortened paths, names and pictures. Most checks are tables of input and expected result. Only
 * the block about last seen replaces the clock, because its texts depend on the distance between a
 * timestamp and the present.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { sampleKezMetadata, sampleMetadata, sampleSession } from '../storage/sampleRecords';
import * as utils from './sessionUtils';

const request = { requests: { r: { tool: 'Bash' } } };
const question = (allowCustom: boolean) => ({
    communications: {
        c: { kind: 'form', form: { questions: [{ id: 'q', header: '', question: '', options: [], allowCustom }] } },
    },
});

// The rows go down the order of precedence. Each of the first three also carries signals of lower
// rank, so moving a check in the resolver makes a row fail.
it.each([
    ['disconnected', { agentState: request, thinking: true, isOnline: false }],
    ['permission_required', { agentState: { ...request, ...question(true) }, thinking: true, isOnline: true }],
    ['input_required', { agentState: question(true), thinking: true, isOnline: true }],
    ['thinking', { agentState: question(false), thinking: true, isOnline: true }],
    ['waiting', { agentState: { requests: {} }, thinking: false, isOnline: true }],
])('a session is %s', (state, session) => expect(utils.resolveSessionState(session)).toBe(state));

describe('last seen', () => {
    // No zone is given, so this is noon local time, well away from midnight, where an hour's shift
    // could change the calendar day.
    const now = new Date('2026-03-10T12:00:00').getTime();
    beforeEach(() => vi.useFakeTimers({ now }));
    // Without this the frozen clock would leak into the tests that follow.
    afterEach(() => vi.useRealTimers());
    const [second, hour, day] = [1000, 3_600_000, 86_400_000];

    // Units are rounded down: 59 seconds are 0 minutes, hence 'just now', and an hour short of
    // seven days is still 6 days. A time in the future gives negative minutes and also reads 'just
    // now', which covers a clock that runs ahead.
    it.each([
        [-hour, 'just now'],
        [59 * second, 'just now'],
        [60 * second, '1 minute ago'],
        [hour, '1 hour ago'],
        [7 * day - hour, '6 days ago'],
    ])('%i ms ago', (elapsed, text) => expect(utils.formatLastSeen(now - elapsed)).toBe(text));

    // Unlike formatLastSeen, formatRelativeTime never switches to a date, so 40 days stay a count.
    it('counts in days for as long as a list wants it to', () =>
        expect([day, 40 * day].map((age) => utils.formatRelativeTime(now - age))).toEqual([
            '1 day ago',
            '40 days ago',
        ]));

    it('becomes a date after a week, with the year when it is another one', () => {
        // Built with the same locale call as the code under test, so the expectation holds in
        // whatever locale the tests run.
        const date = (time: number, year?: 'numeric') =>
            new Date(time).toLocaleDateString(undefined, { month: 'short', day: 'numeric', year });
        expect(utils.formatLastSeen(now - 7 * day)).toBe(date(now - 7 * day));
        // A hundred days before 10 March 2026 is 30 November 2025, so the year has to appear.
        expect(utils.formatLastSeen(now - 100 * day)).toBe(date(now - 100 * day, 'numeric'));
        // The active flag wins before the age is looked at.
        expect(utils.formatLastSeen(now - 100 * day, true)).toBe('Active now');
    });

    it('is what an offline session says; a working one says its word', () => {
        // The real clock runs here. A few milliseconds between the two readings do no harm, since
        // one hour and a little more still rounds down to 1 hour.
        expect(utils.describeSessionState('disconnected', now - hour, 'Baking')).toEqual({
            state: 'disconnected',
            isConnected: false,
            statusText: 'last seen 1 hour ago',
            shouldShowStatus: true,
            statusColor: '#999',
            statusDotColor: '#999',
        });
        expect(utils.describeSessionState('thinking', now, 'Baking')).toMatchObject({
            statusText: 'baking…',
            isPulsing: true,
        });
    });
});

// A slash at the end of the home directory is dropped before comparing. '/home/adam/app' does
// begin with '/home/ada', but the rest, 'm/app', starts without a separator, so the path stays
// whole. Backslashes count as separators too, and the one after the home directory becomes a
// slash.
it.each([
    ['/home/ada/work/app', '/home/ada/', '~/work/app'],
    ['/home/ada', '/home/ada', '~'],
    ['/home/adam/app', '/home/ada', '/home/adam/app'],
    ['/srv/app', '/home/ada', '/srv/app'],
    ['C:\\Users\\ada\\app', 'C:\\Users\\ada', '~/app'],
    ['/srv/app', undefined, '/srv/app'],
])('%s seen from %s is %s', (path, home, shown) => expect(utils.formatPathRelativeToHome(path, home)).toBe(shown));

describe('a session', () => {
    const bot = { id: 'b', name: 'Botty', username: 'botty', workspaceId: 'w', orderKey: 'a' };
    const summary = { text: 'Fix the login', updatedAt: 1 };

    // The date falls back step by step: lastMeaningfulMessageAt gives 9 even though
    // lastMessageSentAt is 7, the first row uses that 7, and the middle rows end at the creation
    // time. Without metadata the avatar id is the session's own id.
    it.each([
        [{ metadata: null, lastMessageSentAt: 7 }, ['New chat', 'unknown', 's1', 7]],
        [
            { metadata: sampleMetadata({ summary: { text: '', updatedAt: 1 } }) },
            ['New chat', '~/app', 'm1:/home/ada/app', 1000],
        ],
        [{ metadata: sampleMetadata({ summary }) }, ['Fix the login', '~/app', 'm1:/home/ada/app', 1000]],
        [
            { metadata: sampleMetadata({ summary, bot, lastMeaningfulMessageAt: 9 }), lastMessageSentAt: 7 },
            ['Botty', '~/app', 'm1:bot:b', 9],
        ],
    ])('is called, placed, drawn and dated, %#', (fields, expected) => {
        const session = sampleSession(fields);
        expect([
            utils.getSessionName(session),
            utils.getSessionSubtitle(session),
            utils.getSessionAvatarId(session),
            utils.getSessionActivityAt(session),
        ]).toEqual(expected);
    });

    it('borrows the picture of its project only under the Kez harness', () => {
        const avatar = { ref: 'r', version: 1, mimeType: 'image/png', thumbhash: 't', uri: 'data:p' };
        const record = { externalId: 'e', name: 'P', kind: null, metadataVersion: 1, createdAt: 1, updatedAt: 1 };
        const projects = { p: { ...record, id: 'p', avatar } };
        const project = { id: ' p ', kind: 'x', name: 'P' };
        // Both ids need trimming: the blank one gives way to the project in the metadata, and ' p
        // ' must become 'p' to match the key.
        const kez = sampleSession({ projectId: ' ', metadata: sampleKezMetadata({ project }) });
        expect(utils.resolveSessionAvatar(kez, projects)).toBe(avatar);
        expect(utils.resolveSessionAvatar(kez, {})).toBeNull();
        expect(utils.resolveSessionAvatar(sampleSession({ projectId: 'p' }), projects)).toBeNull();
        const own = { ...avatar, uri: 'data:s' };
        // The session's own picture comes first, even where the project has one to lend.
        expect(utils.resolveSessionAvatar({ ...kez, avatar: own }, projects)).toBe(own);
    });
});
