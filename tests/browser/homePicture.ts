/*
 * Builds the app, fills two simulated computers with sessions of different ages and photographs
 * the phone's home screen in light and in dark. Both computers share one relay and one account, so
 * a single phone shows the sessions of both. The old sessions exist before the phone opens, and
 * the agents act only afterwards. In the end both screenshots are laid side by side in the same
 * browser page and saved as one picture.
 */
import { Computer } from '../../dev/computer/computer';
import { commandLineMachineMetadata } from '../../dev/computer/records/machineMetadata';
import { askForm, DATABASE_FORM } from '../../dev/computer/scenes/questions';
import { startLocal } from '../../dev/startLocal';
import buildApp from './buildApp';
import { openPhone, PHONE } from './phone';
import { serveApp } from './serveApp';

// Takes the picture of the home for the README: node scripts/run.mjs tests/browser/homePicture.ts

const MINUTE_MS = 60_000;

const local = await startLocal({ testAccount: true, tempo: 0, seed: 1 });
const { account, keys, credentials } = local.testAccount!;
const laptop = local.computer;
const studio = await Computer.start({ relay: local.relay, tempo: 0, seed: 2 });
await studio.join(account, keys);
await studio.addMachine('commandLine', {
    ...commandLineMachineMetadata(studio.scratch.home),
    host: 'studio',
    displayName: 'Studio',
});

/**
 * The age is written into the metadata, so a session started just now looks old. 26 * 60 minutes,
 * for instance, puts the last message more than a day back.
 */
const begin = (computer: Computer, title: string, path: string, minutesAgo: number) =>
    computer.startSession({
        title,
        path,
        metadata: { lastMeaningfulMessageAt: Date.now() - minutesAgo * MINUTE_MS },
    });
/**
 * Only the sessions that go on to do something are kept by name.
 */
const login = await begin(laptop, 'Fix the login test', 'shop', 1);
const scrolling = await begin(laptop, 'Make the order list scroll smoothly', 'shop', 4);
const notes = await begin(laptop, 'Write the release notes', 'shop-website', 12);
await begin(laptop, 'Why does the build fail on Fridays?', 'tools/build', 95);
await begin(laptop, 'Look for dead links', 'shop-website', 130);
const database = await begin(studio, 'Choose a database for the archive', 'archive', 9);
await begin(studio, 'Translate the error messages', 'archive', 48);
await begin(studio, 'Sketch the new settings page', 'shop', 180);
await begin(studio, 'Remove the old payment code', 'payments', 26 * 60);

buildApp();
const app = await serveApp(local.relay.url);
const phone = await openPhone(app.url, { credentials });
const { page } = phone;
// The oldest session was started last, so once it is shown the list has reached the phone.
await page.getByText('Remove the old payment code').waitFor();

// Only what happens while the app is open is new to it.
await notes.play((turn) => turn.say('The notes are in CHANGELOG.md.'));
// This turn stays at work and never ends, so awaiting it would stop the script here.
void scrolling.play((turn) => turn.stay());
// The turn waits for an answer that nobody gives, so it is only begun and not played to its end.
await login.begin(async (turn) => {
    await turn.use(login.toolbox.run('npm test -- login', 'Run the test'), { ask: true });
});
await database.begin((turn) => askForm(turn, DATABASE_FORM));
await page.getByLabel('waiting for your answer').waitFor();

const pictures: string[] = [];
for (const colorScheme of ['light', 'dark'] as const) {
    await page.emulateMedia({ colorScheme });
    // Gives the new colours half a second to settle before the screenshot.
    await page.waitForTimeout(500);
    pictures.push((await page.screenshot()).toString('base64'));
}
// The page becomes two phones wide, and its content is replaced by both pictures. From here on the
// app is no longer in it.
await page.setViewportSize({ width: 2 * PHONE.width, height: PHONE.height });
await page.setContent(
    `<body style="display: flex; margin: 0">${pictures.map((png) => `<img src="data:image/png;base64,${png}">`).join('')}`,
);

await page.screenshot({ path: 'docs/home.png' });

await phone.close();
await app.close();
await studio.close();
await local.close();
// Ends the process even if something is still open, such as the turn that never finishes.
process.exit();
