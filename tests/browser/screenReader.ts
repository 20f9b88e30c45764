/*
 * Runs axe-core inside a Playwright page and turns its violations into short strings, so that a
 * test can compare the outcome with an empty list. Both exported functions pass their own options
 * to runAxe and flatten its result with inWords, which gives one string for each offending
 * element.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';

interface Violation {
    id: string;
    impact: string;
    nodes: { html: string }[];
}

async function runAxe(page: Page, within: string, options: object): Promise<Violation[]> {
    // A navigation discards the page's globals, so the script is injected again whenever the
    // current document lacks it. Its path is relative to the working directory.
    if (!(await page.evaluate("'axe' in globalThis"))) {
        await page.evaluate(readFileSync(join('node_modules', 'axe-core', 'axe.min.js'), 'utf8'));
    }
    // The arguments travel as JSON inside a source string, so options can hold plain data but no
    // functions.
    const given = JSON.stringify([within, { resultTypes: ['violations'], ...options }]);
    return page.evaluate(`axe.run(...${given}).then(({ violations }) => violations)`);
}

/**
 * Class attributes are dropped before the cut to 200 characters, which leaves that room for the
 * markup that identifies the element.
 */
const inWords = ({ id, nodes }: Violation) =>
    nodes.map(({ html }) => `${id}: ${html.replace(/ class="[^"]*"/g, '').slice(0, 200)}`);

/** What a screen reader would stumble over. */
export async function findUnnamed(page: Page, within = 'html'): Promise<string[]> {
    const runOnly = ['cat.aria', 'cat.name-role-value', 'cat.forms', 'cat.text-alternatives'];
    return (await runAxe(page, within, { runOnly })).flatMap(inWords);
}

/** All that is critical or serious, by any rule but that of contrast: the colours are the theme's. */
export async function findBarriers(page: Page): Promise<string[]> {
    const violations = await runAxe(page, 'html', { rules: { 'color-contrast': { enabled: false } } });
    return violations.filter(({ impact }) => impact === 'critical' || impact === 'serious').flatMap(inWords);
}
