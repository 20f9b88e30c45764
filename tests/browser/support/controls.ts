import type { Locator, Page } from 'playwright-core';

export const button = (within: Page | Locator, name: string | RegExp) =>
    within.getByRole('button', { name, exact: true });
export const press = (within: Page | Locator, name: string | RegExp) => button(within, name).click();
/** Presses a button of the open dialog. */
export const answer = (page: Page, name = 'OK') => press(page.getByRole('alertdialog'), name);
