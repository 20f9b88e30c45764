import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { isByDesign, type Scheme } from './faintColours';

interface Finding {
    html: string;
    /** What the contrast rule has measured. */
    any: [{ data: { bgColor: string; contrastRatio: number } }];
}

interface Violation {
    id: string;
    impact: string;
    nodes: (Finding & { text: string; ink: string; opacity: number })[];
}

interface Axe {
    run(
        within: string,
        options: object,
    ): Promise<{ violations: { id: string; impact: string; nodes: (Finding & { element: Element })[] }[] }>;
}

/** Runs in the page. axe reports only the resulting colour, so each finding also gets the colour that was asked for. */
async function askAxe([within, options]: readonly [string, object]): Promise<Violation[]> {
    const { axe } = globalThis as unknown as { axe: Axe };
    const { violations } = await axe.run(within, { resultTypes: ['violations'], elementRef: true, ...options });
    const opacityOf = (view: Element | null): number =>
        view ? Number(getComputedStyle(view).opacity) * opacityOf(view.parentElement) : 1;
    const describe = ({ html, any, element }: Finding & { element: Element }) => {
        const [red = 0, green = 0, blue = 0, alpha = 1] = getComputedStyle(element)
            .color.match(/[\d.]+/g)!
            .map(Number);
        const ink = `#${((red << 16) | (green << 8) | blue).toString(16).padStart(6, '0')}`;
        const opacity = Math.round(100 * alpha * opacityOf(element)) / 100;
        return { html, any, text: element.textContent.slice(0, 40), ink, opacity };
    };
    // Letters under a passing light are drawn twice, and one copy is hidden. axe counts both copies as the button's
    // text.
    const isNamedByText = (element: Element) => {
        const copy = element.cloneNode(true) as Element;
        for (const hidden of copy.querySelectorAll('[aria-hidden="true"]')) hidden.remove();
        return element.getAttribute('aria-label')?.includes(copy.textContent) ?? false;
    };
    return violations.map(({ id, impact, nodes }) => ({
        id,
        impact,
        nodes: nodes
            // An element that has left the page meanwhile has no colours any more.
            .filter(({ element }) => element.isConnected)
            .filter(({ element }) => id !== 'label-content-name-mismatch' || !isNamedByText(element))
            .map(describe),
    }));
}

async function runAxe(page: Page, within: string, options: object): Promise<Violation[]> {
    if (!(await page.evaluate("'axe' in globalThis"))) {
        await page.evaluate(readFileSync(join('node_modules', 'axe-core', 'axe.min.js'), 'utf8'));
    }
    return page.evaluate(askAxe, [within, options] as const);
}

const inWords = ({ id, nodes }: Violation) =>
    nodes.map(({ html }) => `${id}: ${html.replace(/ class="[^"]*"/g, '').slice(0, 200)}`);

/** Finds controls and texts that a screen reader cannot name. */
export async function findUnnamed(page: Page, within = 'html'): Promise<string[]> {
    const runOnly = ['cat.aria', 'cat.name-role-value', 'cat.forms', 'cat.text-alternatives'];
    return (await runAxe(page, within, { runOnly })).flatMap(inWords);
}

/** Finds everything critical or serious, by all rules but that of contrast. */
export async function findBarriers(page: Page): Promise<string[]> {
    const violations = await runAxe(page, 'html', { rules: { 'color-contrast': { enabled: false } } });
    return violations.filter(({ impact }) => impact === 'critical' || impact === 'serious').flatMap(inWords);
}

/** Finds texts that are too faint in the page's present scheme, unless the design wants them so. */
export async function findFaint(page: Page, scheme: Scheme): Promise<string[]> {
    // axe skips every text above a gradient, and the dock and all glass have a slight one.
    const plain = await page.addStyleTag({ content: '* { background-image: none !important }' });
    const violations = await runAxe(page, 'html', { runOnly: ['color-contrast'] });
    await plain.evaluate((sheet: Element) => sheet.remove());
    return violations
        .flatMap(({ nodes }) => nodes)
        .map(({ text, ink, opacity, any: [{ data }] }) => ({
            text,
            ink,
            opacity,
            ground: data.bgColor,
            contrast: data.contrastRatio,
        }))
        .filter((faint) => !isByDesign(faint, scheme))
        .map(({ text, ink, opacity, ground, contrast }) => `"${text}": ${ink} at ${opacity} on ${ground}, ${contrast}`);
}
