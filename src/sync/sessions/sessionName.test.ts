/*
 * Feeds one session record to four getters at once, so each case shows how name, place, avatar id
 * and date fall back on their own. A second table covers the name used in dialogs, which adds the
 * place when the session has none.
 */
import { describe, expect, it } from 'vitest';
import { sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { getSessionActivityAt } from './lastSeen';
import { getSessionName, getSessionNameInDialog, getSessionSubtitle } from './sessionName';
import { getSessionAvatarId } from './sessionPicture';

describe('a session', () => {
    const bot = { id: 'b', name: 'Botty', username: 'botty', workspaceId: 'w', orderKey: 'a' };
    const summary = { text: 'Fix the login', updatedAt: 1 };

    // A summary of blanks counts as no name. In the last row the bot outranks the summary, and its
    // id replaces the path in the avatar id.
    it.each([
        [{ metadata: null, lastMessageSentAt: 7 }, ['New chat', 'unknown', 's1', 7]],
        [
            { metadata: sampleMetadata({ summary: { text: ' \n', updatedAt: 1 } }) },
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
            getSessionName(session),
            getSessionSubtitle(session),
            getSessionAvatarId(session),
            getSessionActivityAt(session),
        ]).toEqual(expected);
    });

    // A line break and the space after it shrink to one space, and 500 characters are cut to 140
    // plus the ellipsis.
    it.each([
        [null, 'New chat · ~/app'],
        ['Fix\n the login', 'Fix the login'],
        ['x'.repeat(500), `${'x'.repeat(140)}…`],
    ])('is told apart in a dialog, %#', (text, expected) => {
        const metadata = sampleMetadata(text ? { summary: { text, updatedAt: 1 } } : {});
        expect(getSessionNameInDialog(sampleSession({ metadata }))).toBe(expected);
    });
});
