import { describe, expect, it } from 'vitest';
import { sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { getSessionActivityAt } from './lastSeen';
import { getSessionName, getSessionSubtitle } from './sessionName';
import { getSessionAvatarId } from './sessionPicture';

describe('a session', () => {
    const bot = { id: 'b', name: 'Botty', username: 'botty', workspaceId: 'w', orderKey: 'a' };
    const summary = { text: 'Fix the login', updatedAt: 1 };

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
});
