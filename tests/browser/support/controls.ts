import type { Locator, Page } from 'playwright-core';

export const button = (within: Page | Locator, name: string | RegExp) =>
    within.getByRole('button', { name, exact: true });
export const press = (within: Page | Locator, name: string | RegExp) => button(within, name).click();

/** Until its menu opens. */
export async function hold(page: Page, row: Locator): Promise<void> {
    await row.hover();
    await page.mouse.down();
    await page.getByRole('alertdialog').waitFor();
    await page.mouse.up();
}

/** Presses a button of the open dialog. */
export const answer = (page: Page, name = 'OK') => press(page.getByRole('alertdialog'), name);
