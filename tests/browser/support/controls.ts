import type { Locator, Page } from 'playwright-core';

export const button = (within: Page | Locator, name: string | RegExp) =>
    within.getByRole('button', { name, exact: true });
export const press = (within: Page | Locator, name: string | RegExp) => button(within, name).click();

/** Holds a row until its menu opens. */
export async function hold(page: Page, row: Locator): Promise<void> {
    await row.hover();
    await page.mouse.down();
    await page.getByRole('alertdialog').waitFor();
    await page.mouse.up();
}

/** Swipes a row of the home to the left until its button shows. */
export async function swipeAway(page: Page, row: Locator): Promise<void> {
    const { x, y } = (await row.boundingBox())!;
    const { mouse } = page;
    await mouse.move(x + 200, y + 10);
    await mouse.down();
    await mouse.move(x + 120, y + 10, { steps: 5 });
    await mouse.move(x + 20, y + 10, { steps: 5 });
    await mouse.up();
    await button(page, 'Archive Session').waitFor();
}

/** Long enough to see what stands on the screen. */
const LOOK_MS = 600;

/** Returns once the control takes a press, and has stood still for so long that a finger may mean it. */
export async function lookAt(control: Locator): Promise<void> {
    await control.click({ trial: true });
    await control.evaluate(async (element, look) => {
        let [top, since] = [Number.NaN, performance.now()];
        while (performance.now() - since < look) {
            const next = element.getBoundingClientRect().top;
            if (next !== top) [top, since] = [next, performance.now()];
            await new Promise(requestAnimationFrame);
        }
    }, LOOK_MS);
}

/** Presses a control whose effect nobody can take back, as a person does who has looked at it. */
export async function decide(control: Locator): Promise<void> {
    await lookAt(control);
    await control.click();
}

/** Presses a button of the open dialog, which may just have taken the place of another one. */
export const answer = (page: Page, name = 'OK') => decide(button(page.getByRole('alertdialog'), name));
