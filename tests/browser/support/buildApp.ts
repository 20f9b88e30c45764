/*
 * Prepares the run of all flows: it finds the browser and exports the web app into a folder, or
 * stops with the output of the failed build.
 */
import { spawnSync } from 'node:child_process';
import { existsSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { findChromium } from '../../../scripts/chromium.mjs';
import { webBuild } from './serveApp';

/** Builds the browser app once for all flows. OMBRIX_KEEP_BUILD=1 takes the last build as it is. */
export default async function buildApp(): Promise<void> {
    // Set before the early return, so that a kept build has its browser too.
    process.env.OMBRIX_CHROMIUM = await findChromium();
    if (process.env.OMBRIX_KEEP_BUILD === '1' && existsSync(join(webBuild, 'index.html'))) return;
    rmSync(webBuild, { recursive: true, force: true });
    // Expo writes variables with the prefix `EXPO_PUBLIC_` into the bundle, so a server address
    // from the developer's shell would end up in the app.
    const { EXPO_PUBLIC_OMBRIX_SERVER_URL: _, ...env } = process.env;
    const built = spawnSync(
        process.execPath,
        [join('node_modules', 'expo', 'bin', 'cli'), 'export', '--platform', 'web', '--output-dir', webBuild],
        { env: { ...env, CI: '1' }, encoding: 'utf8' },
    );
    if (built.status !== 0) throw new Error(`The browser app does not build:\n${built.stdout}\n${built.stderr}`);
}
