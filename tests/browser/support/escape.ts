import type { Page } from 'playwright-core';

const EVERY_MS = 50;

/**
 * Presses Escape down and lets it up, in this order. Downs in a row are one key that is held. By the keys' own time
 * they follow each other quickly, however long a busy browser takes for each.
 */
export async function playEscape(page: Page, ...strokes: ('down' | 'up')[]): Promise<void> {
    const keyboard = await page.context().newCDPSession(page);
    const start = Date.now();
    for (const [at, stroke] of strokes.entries()) {
        await keyboard.send('Input.dispatchKeyEvent', {
            type: stroke === 'down' ? 'rawKeyDown' : 'keyUp',
            key: 'Escape',
            code: 'Escape',
            windowsVirtualKeyCode: 27,
            autoRepeat: stroke === 'down' && strokes[at - 1] === 'down',
            timestamp: (start + at * EVERY_MS) / 1000,
        });
    }
    await keyboard.detach();
}
