/*
 * Tests what is sent when a message carries pictures, and which attachments a policy lets through.
 */
import { expect, it } from 'vitest';
import { getImageAttachmentSendPlan, isAttachmentAllowedByPolicy } from './imageAttachments';

const yes = { supportsAttachments: true, shouldUseAttachments: true, shouldShowUnsupportedAlert: false };
const no = { supportsAttachments: false, shouldUseAttachments: false, shouldShowUnsupportedAlert: true };

// Text is held back only if pictures are refused and the text is blank. Without pictures nothing
// is refused, so even an empty text may go.
it.each([
    [
        { flavor: null, text: '' },
        { ...yes, shouldSendText: true },
    ],
    [
        { flavor: 'codex', text: '' },
        { ...yes, shouldSendText: true },
    ],
    [
        { flavor: 'gemini', text: 'Hi' },
        { ...no, shouldSendText: true },
    ],
    [
        { flavor: 'gemini', text: ' \n' },
        { ...no, shouldSendText: false },
    ],
    [
        { flavor: 'gemini', text: '', supportsAttachments: true },
        { ...yes, shouldSendText: true },
    ],
    [
        { flavor: 'claude', text: ' ', supportsAttachments: false },
        { ...no, shouldSendText: false },
    ],
    [
        { flavor: 'agy', text: '', attachmentCount: 0 },
        { shouldShowUnsupportedAlert: false, shouldSendText: true },
    ],
])('plans %j', (message, plan) => {
    // The count of 1 stands before the spread, so a row can replace it, as the last one does with
    // 0.
    expect(getImageAttachmentSendPlan({ attachmentCount: 1, ...message })).toMatchObject(plan);
});

it.each([
    [2000, 'image/png', true],
    [2001, 'image/png', false],
    [0, 'image/png', true],
    [1, 'image/jpeg', false],
    [1, 'video/mp4', true],
    [1, 'videos/mp4', false],
])('%i bytes of %s: %s', (size, mimeType, allowed) => {
    // The size limit is inclusive. The pattern is compared as the prefix `video/`, slash included,
    // so `videos/mp4` does not match.
    const policy = { maxBytes: 2000, mediaTypes: ['image/png', 'video/*'] };
    expect(isAttachmentAllowedByPolicy({ size, mimeType }, policy)).toBe(allowed);
});
