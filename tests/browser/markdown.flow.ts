import { expect, it } from 'vitest';
import { openPhone, TABLET } from './phone';
import { openAppAlone } from './stage';

const app = await openAppAlone();

it('an answer can be followed, answered and copied from', async () => {
    const { page, context, errors, close } = await openPhone(`${app.url}/gallery?section=Markdown`, { size: TABLET });
    await context.grantPermissions(['clipboard-read', 'clipboard-write']);

    const links = page.getByRole('link');
    await links.first().waitFor();
    expect(await links.allTextContents()).toEqual(['https://example.com/notes', 'the guide', 'guide']);
    expect(await links.nth(1).getAttribute('href')).toBe('https://example.com/guide');

    await page.getByRole('button', { name: 'Only the **new** ones' }).click();
    await page.getByText('Chosen: Only the **new** ones').waitFor();

    await page.getByText('// One refresh at a time').hover();
    await page.getByRole('button', { name: 'Copy' }).first().click();
    await page.getByText('Code copied').waitFor();
    expect(await page.evaluate('navigator.clipboard.readText()')).toMatch(/^\/\/ One refresh at a time.*\n}$/s);

    expect(errors).toEqual([]);
    await close();
});

it('a hold hands the whole text to the selection screen when the settings say so', async () => {
    const { page, close } = await openPhone(`${app.url}/gallery?section=Markdown`);
    await page.evaluate(`localStorage.setItem('account/local-settings', 's{"markdownCopyV2":true}')`);
    await page.reload();
    const paragraph = page.getByText('The cause:');
    await paragraph.hover();
    await page.mouse.down();
    await page.waitForURL(/\/text-selection\?textId=temp_/);
    await page.mouse.up();
    await close();
});
