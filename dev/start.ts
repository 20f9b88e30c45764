import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as wait } from 'node:timers/promises';
import { freeDistance } from './freeDistance';
import { runPrompt } from './prompt';
import { startTrial } from './startTrial';

// Starts everything that a newcomer needs: a relay, one computer, and the app in the browser. Ctrl-C ends them all.
const RELAY_PORT = 4400;
const APP_PORT = 8081;
const distance = await freeDistance([RELAY_PORT, APP_PORT]);
const port = APP_PORT + distance;
if (distance > 0) console.log(`Port ${RELAY_PORT} or ${APP_PORT} is taken; the app uses ${port}.`);
// The relay takes its port at once. Another `npm start` at the same time then moves both of its ports, so it does not
// take the app's port either.
const local = await startTrial({ port: RELAY_PORT + distance, seed: Date.now(), log: (line) => console.log(line) });
const address = `http://localhost:${port}`;

// Only this computer can reach the server, which gives out the app's source.
const options = ['--web', '--localhost', '--port', String(port)];
const server = spawn(process.execPath, ['node_modules/expo/bin/cli', 'start', ...options], {
    env: {
        ...process.env,
        EXPO_PUBLIC_OMBRIX_SERVER_URL: local.relay.url,
        EXPO_NO_TELEMETRY: '1',
        EXPO_NO_DEPENDENCY_VALIDATION: '1',
        // Otherwise Expo downloads a debugger of 115 MB that only phones use. Headless mode would also turn off the
        // setup for browsers, with a warning, so the next line turns that on again.
        EXPO_UNSTABLE_HEADLESS: '1',
        EXPO_NO_WEB_SETUP: '0',
        // Newer versions of Node warn of what Expo's tools use of them, which is no concern of whoever tries the app.
        NODE_NO_WARNINGS: '1',
    },
    // The server's output would drown the prompt. Its errors still show.
    stdio: ['ignore', 'ignore', 'inherit'],
    // A closed terminal must not end the server by itself: this program ends it.
    detached: process.platform !== 'win32',
});
const gone = once(server, 'exit');
process.once('exit', () => server.kill());

/**
 * Expo builds the app when its program is first requested. This requests it, so that nobody who opens the address has
 * to wait.
 */
async function isBuilt(): Promise<boolean> {
    const read = async (url: string | URL) => (await fetch(url)).text();
    try {
        const program = /<script src="([^"]+)"/.exec(await read(address))?.[1]?.replaceAll('&amp;', '&');
        if (program) await read(new URL(program, address));
        return true;
    } catch {
        return false;
    }
}
process.stdout.write('Building the app. The first time takes about half a minute, on a busy computer minutes ');
const dots = setInterval(() => process.stdout.write('.'), 2_000);
while (server.exitCode === null && !(await isBuilt())) await wait(200);
clearInterval(dots);
process.stdout.write('\n');

if (server.exitCode === null) {
    console.log(`\nOmbrix:        ${address}`);
    console.log(`Relay:         ${local.relay.url}`);
    console.log(await local.command('pair'));
    console.log('Open Ombrix, choose "Connect my computer", "Continue" and "Paste link instead", and paste this link.');
    await Promise.race([runPrompt(local), gone]);
} else {
    process.exitCode = 1;
}
await local.close();
process.exit();
