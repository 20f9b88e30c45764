// Draws the app's icons from its brand mark: node scripts/drawIcons.mjs (needs Chromium on PATH).
import { execFileSync } from 'node:child_process';
import { chromium } from 'playwright-core';

const mark = (width) =>
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="94 185 324 141" width="${width}" fill="none" stroke="#ffffff" stroke-width="52" stroke-linecap="round">
    <path d="M120.344 211.008 L185 300 L295.835 219.473"/><path d="M391.656 211.008 L327 300 L216.165 219.473"/></svg>`;
const icons = [
    { file: 'icon.png', size: 1024, mark: 660, ground: '#18171C' },
    // Android cuts the adaptive icon to a shape: only the middle two thirds are sure to show.
    { file: 'icon-foreground.png', size: 1024, mark: 480, ground: 'transparent' },
    { file: 'notification-icon.png', size: 96, mark: 80, ground: 'transparent' },
    { file: 'splash.png', size: 512, mark: 400, ground: 'transparent' },
    { file: 'favicon.png', size: 48, mark: 38, ground: '#18171C' },
];
const executablePath = execFileSync('which', ['chromium'], { encoding: 'utf8' }).trim();
const browser = await chromium.launch({ executablePath });
for (const icon of icons) {
    const page = await browser.newPage({ viewport: { width: icon.size, height: icon.size } });
    await page.setContent(
        `<body style="margin:0;height:100vh;display:grid;place-items:center;background:${icon.ground}">${mark(icon.mark)}</body>`,
    );
    await page.screenshot({ path: `assets/${icon.file}`, omitBackground: true });
    await page.close();
}
await browser.close();
