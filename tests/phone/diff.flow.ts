/*
 * Opens the gallery's diffs on one phone without a stage, and checks their texts, their labels and
 * their colouring in the background. Both tests use the same phone, which is closed after the
 * last.
 */
import { afterAll, expect, test } from 'vitest';
import build from '@/constants/build.json';
import { startPhone } from './phone';

const phone = await startPhone({ link: `${build.scheme}:///gallery?section=Diffs` });
afterAll(phone.close);

test('diffs draw in every layout, and tell a screen reader what is added and removed', async () => {
    await expect.poll(phone.texts).toEqual(expect.arrayContaining(['Binary file not shown', 'Before', 'grüße.md']));
    expect(phone.labels()).toContain('− -- keep the last month');
    expect(phone.faults()).toEqual([]);
});

test('the background runtime colours a long diff, which then unfolds to its end', async () => {
    // On a busy machine the first colours may come too late. The cache has them for the next opening.
    await expect
        .poll(async () => {
            // Each attempt presses both again, so that a late result can show at the next opening.
            await phone.press('Minified line');
            await phone.press('5,000 lines');
            await phone.rest();
            return phone.texts();
        })
        .toContain('step0');
    await phone.press('Show 4500 more lines');
    // The texts are joined first, as colouring may split a word into several pieces.
    await expect.poll(() => phone.texts().join('').includes('step999'), { timeout: 45_000 }).toBe(true);
    expect(phone.faults()).toEqual([]);
});
