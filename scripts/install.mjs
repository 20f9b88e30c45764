// Installs the project's packages, unless all that the lock file names are there. Every npm command begins with it.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { accessSync, constants, existsSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join, resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { onEnding, outlivesTerminal } from './ending.mjs';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));
/** For files that runs produce, and that may be deleted at any time. */
export const cacheFolder = join(root, 'node_modules', '.cache', 'ombrix');

function mayWrite(folder) {
    if (!existsSync(folder)) return mayWrite(dirname(folder));
    try {
        accessSync(folder, constants.W_OK);
        return true;
    } catch {
        return false;
    }
}

const packagesIn = (list) => JSON.parse(readFileSync(join(root, list), 'utf8')).packages;

function isInstalled() {
    try {
        const { '': _, ...wanted } = packagesIn('package-lock.json');
        // npm writes this list last, so an installation that was broken off has none.
        const installed = packagesIn('node_modules/.package-lock.json');
        for (const path of Object.keys({ ...wanted, ...installed })) {
            const isThere = path in installed && existsSync(join(root, path, 'package.json'));
            if (isThere ? installed[path].version !== wanted[path]?.version : !wanted[path]?.optional) return false;
        }
        // esbuild does not load if the packages were installed by another system, as in a folder that a container
        // shares.
        createRequire(import.meta.url)('esbuild').transformSync('');
        return true;
    } catch {
        return false;
    }
}

/**
 * Marks an installation that is under way. Whoever installs writes this file again and again. If it is no longer
 * written, its writer was killed, and the next one takes over.
 */
const mark = join(root, '.installing');
const BEAT = 500;
const BEATS_OF_THE_DEAD = 16;

function takeMark() {
    try {
        writeFileSync(mark, '', { flag: 'wx' });
        return true;
    } catch (error) {
        if (error.code !== 'EEXIST') throw error;
        return false;
    }
}

async function waitForMark() {
    if (takeMark()) return;
    console.log('Packages are being installed already: waiting for that to end …');
    let last;
    for (let still = 0; !takeMark(); await wait(BEAT)) {
        const written = statSync(mark, { throwIfNoEntry: false })?.mtimeMs;
        still = written === last ? still + 1 : 0;
        last = written;
        if (still === BEATS_OF_THE_DEAD) rmSync(mark, { force: true });
    }
}

/** Tells whether npm succeeded. */
async function runNpm() {
    const isWindows = process.platform === 'win32';
    // Not "install", which trusts what an earlier installation has left.
    const options = ['ci', '--no-audit', '--no-fund', '--no-update-notifier', '--loglevel=error'];
    // Installs all that the lock file names. Settings of this machine may make npm leave out packages, on servers often
    // those for building and testing.
    options.push('--include=dev', '--include=optional', '--include=peer', '--no-legacy-peer-deps');
    const env = { ...process.env };
    // A user without a home, as in many containers, has no place for what npm fetches.
    if (env.npm_config_cache && !mayWrite(env.npm_config_cache)) env.npm_config_cache = join(root, '.cache', 'npm');
    // Node warns of a list of words that goes through a shell.
    const [command, words] = isWindows ? [`npm.cmd ${options.join(' ')}`, []] : ['npm', options];
    const npm = spawn(command, words, {
        cwd: root,
        env,
        stdio: 'inherit',
        shell: isWindows,
        detached: outlivesTerminal,
    });
    let left;
    // npm is killed, because it would go on for a minute to clear away what the next installation clears anyway.
    const stay = onEnding((signal) => {
        left = signal;
        npm.kill('SIGKILL');
    });
    const beats = setInterval(() => writeFileSync(mark, ''), BEAT);
    const [status] = await once(npm, 'exit').catch(({ message }) => [console.error(message)]);
    clearInterval(beats);
    rmSync(mark, { force: true });
    if (left) process.exit(128 + left);
    stay();
    return status === 0;
}

function fail(sentence) {
    console.error(sentence);
    process.exit(1);
}

async function installPackages() {
    // The build tools load ES modules by require().
    if (!process.features.require_module) {
        fail(`Ombrix needs Node.js 20.19, or 22.12 and newer; this is ${process.versions.node}.`);
    }
    const shut = ['node_modules', cacheFolder, '.expo']
        .map((folder) => resolve(root, folder))
        .find((folder) => !mayWrite(folder));
    if (shut) {
        fail(`This user may not write to ${shut}. If another one started Ombrix here, first take it over:
    sudo chown -R "$(id -un)" "${root}"`);
    }
    if (isInstalled()) return;
    await waitForMark();
    if (isInstalled()) return rmSync(mark, { force: true });
    console.log('Installing packages …');
    // If only the starter of an earlier npm was killed, that npm may still be at work in the same folder, and packages
    // may be missing in the end. Then they are installed once more.
    for (let tries = 0; tries < 2 && !isInstalled(); tries++) {
        if (!(await runNpm())) fail('The packages could not be installed: see npm’s words above.');
    }
}

await installPackages();
