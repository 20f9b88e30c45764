/*
 * Checks which texts give way once their lengths add up to more than twenty MiB.
 */
import { expect, it } from 'vitest';
import { HeldTexts } from './heldTexts';

it('holds both sides of the largest picture, and of all others those that were used last', () => {
    const texts = new HeldTexts();
    const keep = (key: string, bytes: number) => {
        const text = texts.open(key, { bytes, checksum: key });
        text.content ??= { is: key };
        texts.keep(key, text);
    };
    const held = () => ['old', 'before', 'after', 'new', 'list'].filter((key) => texts.find(key));
    const largest = 10 * 1024 * 1024;
    for (const [key, bytes] of [
        ['old', 1],
        ['before', largest],
        ['after', largest],
    ] as const)
        keep(key, bytes);
    expect(held()).toEqual(['before', 'after']);
    // Keeping a text again moves it to the end of the order, so "after" is now the oldest and
    // gives way to the single byte of "new".
    keep('before', largest);
    keep('new', 1);
    expect(held()).toEqual(['before', 'new']);
    keep('list', 3 * largest);
    expect(held()).toEqual(['list']);
});
