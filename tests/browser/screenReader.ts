import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';

/** What a screen reader would stumble over. */
export async function findUnnamed(page: Page, within = 'html'): Promise<string[]> {
    await page.evaluate(readFileSync(join('node_modules', 'axe-core', 'axe.min.js'), 'utf8'));
    return page.evaluate(`axe.run(${JSON.stringify(within)}, { runOnly: ['cat.aria', 'cat.name-role-value', 'cat.forms', 'cat.text-alternatives'] })
        .then(({ violations }) => violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => id + ': ' + html.slice(0, 200))))`);
}
