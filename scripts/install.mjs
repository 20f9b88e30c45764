// Installs the project's packages when they are missing or when the lock file has changed since.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));
/** What runs produce and may lose at any time. */
export const cacheFolder = join(root, 'node_modules', '.cache', 'ombrix');

export function installPackages() {
    const [major, minor] = process.versions.node.split('.').map(Number);
    if (major < 20 || (major === 20 && minor < 19)) {
        console.error(`Ombrix needs Node.js 20.19 or newer; this is ${process.versions.node}.`);
        process.exit(1);
    }
    const lock = createHash('sha256')
        .update(readFileSync(join(root, 'package-lock.json')))
        .digest('hex');
    const stamp = join(cacheFolder, 'installed');
    if (existsSync(stamp) && readFileSync(stamp, 'utf8') === lock) return;
    console.log('Installing packages …');
    const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm';
    const { status } = spawnSync(npm, ['install', '--no-audit', '--no-fund', '--loglevel=error'], {
        cwd: root,
        stdio: 'inherit',
        shell: process.platform === 'win32',
    });
    if (status !== 0) {
        console.error('The packages could not be installed: see npm’s words above.');
        process.exit(1);
    }
    mkdirSync(cacheFolder, { recursive: true });
    // npm may have rewritten the lock file: the stamp must fit what is there now.
    const now = createHash('sha256')
        .update(readFileSync(join(root, 'package-lock.json')))
        .digest('hex');
    writeFileSync(stamp, now);
}
