import type { Phone } from './phone';

/**
 * Writes half a word by an input method, as for Japanese, and takes it back by Escape. Safari takes it back before it
 * tells of the key, other browsers after that.
 */
export async function takeBackWord({ page, context }: Pick<Phone, 'page' | 'context'>, isSafari: boolean) {
    const browser = await context.newCDPSession(page);
    const compose = (text: string) =>
        browser.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
    const tell = (type: 'rawKeyDown' | 'keyUp', windowsVirtualKeyCode: number) =>
        browser.send('Input.dispatchKeyEvent', { type, key: 'Escape', code: 'Escape', windowsVirtualKeyCode });
    await compose('に');
    if (isSafari) await compose('');
    await tell('rawKeyDown', 229);
    if (!isSafari) await compose('');
    // The key comes up as any other.
    await tell('keyUp', 27);
    await browser.detach();
}
