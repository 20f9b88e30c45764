import { execFileSync, spawnSync } from 'node:child_process';
import { chromium } from 'playwright-core';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'chrome'];

/** Browsers that the test driver finds by itself, wherever a system keeps them. A Mac has no browser on its PATH. */
const CHANNELS = ['chrome', 'msedge'];

function onPath() {
    for (const name of NAMES) {
        const found = spawnSync('sh', ['-c', `command -v ${name}`], { encoding: 'utf8' });
        if (found.status === 0) return found.stdout.trim();
    }
    return undefined;
}

async function installedChannel() {
    for (const channel of CHANNELS) {
        const browser = await chromium.launch({ channel }).catch(() => undefined);
        await browser?.close();
        if (browser) return channel;
    }
    return undefined;
}

/**
 * Finds the browser for the flows: the one that OMBRIX_CHROMIUM names, one on the PATH, or one that the test driver
 * finds. If there is none and this user may install packages, Chromium is installed.
 */
export async function findChromium() {
    const found = process.env.OMBRIX_CHROMIUM || onPath() || (await installedChannel());
    if (found) return found;
    if (process.getuid?.() === 0 && spawnSync('sh', ['-c', 'command -v apt-get']).status === 0) {
        console.log('Installing Chromium …');
        const quiet = { stdio: ['ignore', 'ignore', 'inherit'] };
        execFileSync('apt-get', ['update', '-qq'], quiet);
        execFileSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium'], quiet);
        const installed = onPath();
        if (installed) return installed;
    }
    throw new Error(
        'The browser flows need Chromium, Chrome or Edge: install one, or set OMBRIX_CHROMIUM to the path of the program.',
    );
}

/** The options with which the test driver starts what `findChromium` has found. */
export const chosenBrowser = (found = process.env.OMBRIX_CHROMIUM ?? '') =>
    CHANNELS.includes(found) ? { channel: found } : { executablePath: found || undefined };
