/*
 * Looks for a Chromium program in three steps, cheapest first, and throws when none of them yields
 * one.
 */
import { execFileSync, spawnSync } from 'node:child_process';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'chrome'];

function onPath(): string | undefined {
    for (const name of NAMES) {
        // `command -v` is built into the shell, hence the call through `sh`. It exits with 0 only
        // for a name that it finds.
        const found = spawnSync('sh', ['-c', `command -v ${name}`], { encoding: 'utf8' });
        if (found.status === 0) return found.stdout.trim();
    }
    return undefined;
}

/** The browser that the flows run in: from OMBRIX_CHROMIUM, from PATH, or installed where this user may install it. */
export function findChromium(): string {
    const set = process.env.OMBRIX_CHROMIUM;
    if (set) return set;
    const found = onPath();
    if (found) return found;
    // `getuid` does not exist on Windows, where the comparison is then false. Other systems need
    // root and `apt-get` for the installation.
    if (process.getuid?.() === 0 && spawnSync('sh', ['-c', 'command -v apt-get']).status === 0) {
        console.log('Installing Chromium …');
        const quiet = { stdio: ['ignore', 'ignore', 'inherit'] as ['ignore', 'ignore', 'inherit'] };
        execFileSync('apt-get', ['update', '-qq'], quiet);
        execFileSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium'], quiet);
        const installed = onPath();
        if (installed) return installed;
    }
    throw new Error('The browser flows need Chromium: install it, or set OMBRIX_CHROMIUM to the path of the program.');
}
