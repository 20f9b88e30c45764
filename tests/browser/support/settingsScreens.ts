import { expect } from 'vitest';
import * as controls from './controls';
import type { Phone } from './phone';
import { findUnnamed } from './screenReader';

/**
 * A phone that shows the settings. Finds only what can be seen, because the screens below the one in front keep their
 * views.
 */
export function onSettings(phone: Phone) {
    const { page } = phone;
    const dialog = page.getByRole('alertdialog');
    /** A row is found by the beginning of its name, because its subtitle and detail follow in the name. */
    const beginning = (title: string) => new RegExp(`^${title.replace(/[^\w\s]/g, '\\$&')}`);
    const row = (title: string) => page.getByRole('button', { name: beginning(title) });
    return {
        ...phone,
        dialog,
        row,
        answer: (name: string) => controls.answer(page, name),
        press: (title: string) => row(title).first().click(),
        choice: (title: string) => page.getByRole('radio', { name: beginning(title) }),
        checkedChoices: () => page.getByRole('radio', { checked: true }).allInnerTexts(),
        toggle: (name: string) => page.getByRole('switch', { name, exact: true }),
        text: (words: string | RegExp) => page.getByText(words, { exact: true }).filter({ visible: true }),
        /** Waits for an alert that says this, and closes it. */
        async told(message: string): Promise<void> {
            await dialog.getByText(message).waitFor();
            await controls.press(dialog, 'OK');
        },
        async back(): Promise<void> {
            const left = page.url();
            await page.goBack();
            await expect.poll(() => page.url()).not.toBe(left);
        },
        unnamed: () => findUnnamed(page),
    };
}
