/*
 * Starts a relay with a computer and a test account, serves a fresh build of the app, and
 * photographs four screens of it. The same page then lays the pictures side by side and is
 * photographed itself for the README. The steps depend on each other from top to bottom.
 */
import { startLocal } from '../../dev/startLocal';
import buildApp from './support/buildApp';
import { openPhone, PHONE } from './support/phone';
import { serveApp } from './support/serveApp';

// Takes the README's pictures from the running app: node scripts/run.mjs tests/browser/readmePictures.ts

const local = await startLocal({ testAccount: true, tempo: 0, seed: 1 });
await local.command('workday');
/**
 * Picks the third and the fifth session by position, so the command has to run first, and a change
 * in its order changes the pictures.
 */
const [, , cart, , notes] = local.computer.sessions.values();
await buildApp();
const app = await serveApp(local.relay.url);
const phone = await openPhone(app.url, { credentials: local.testAccount?.credentials });
const { page } = phone;

const pictures: string[] = [];
async function take(
    path: string,
    colorScheme: 'light' | 'dark',
    shown: string,
    act?: () => Promise<void>,
): Promise<void> {
    // Set before the page loads, so that it is drawn in these colours from the start.
    await page.emulateMedia({ colorScheme });
    await page.goto(app.url + path);
    await page.getByText(shown).last().waitFor();
    await act?.();
    // Colours and line counts appear a moment after the words.
    await page.waitForTimeout(2_000);
    pictures.push((await page.screenshot()).toString('base64'));
}
await take('/', 'light', 'Round the cart total');
await take(`/session/${cart?.id}`, 'light', 'The cart now shows', () =>
    page
        .getByRole('textbox')
        .fill(
            'Good. Now round the shipping costs the same way, and show both on the receipt, each on a line of its own.',
        ),
);
await take(`/session/${notes?.id}`, 'dark', 'git log --oneline');
await take(`/session/${cart?.id}/changes`, 'dark', 'cart.ts', () => page.getByText('cart.ts').last().click());

const GAP = 12;
// One gap before each picture and one after the last: four pictures 400 wide would need 4 × 412 +
// 12 = 1660.
await page.setViewportSize({ width: pictures.length * (PHONE.width + GAP) + GAP, height: PHONE.height + 2 * GAP });
const images = pictures.map((png) => `<img style="border-radius: 20px" src="data:image/png;base64,${png}">`);
await page.goto('about:blank');
await page.setContent(
    `<body style="display: flex; gap: ${GAP}px; margin: ${GAP}px; background: #8a8a92">${images.join('')}`,
);
await page.screenshot({ path: 'docs/screens.png' });

await phone.close();
await app.close();
await local.close();
// Ends the process even if something still keeps it busy.
process.exit();
