/*
 * Exports the app for Android into a cache folder and lets the tests find the resulting script
 * there.
 */
import { spawnSync } from 'node:child_process';
import { readdirSync, rmSync } from 'node:fs';
import { join, resolve } from 'node:path';

const output = resolve('node_modules', '.cache', 'ombrix', 'phone');
const folder = join(output, '_expo', 'static', 'js', 'android');

/**
 * Takes the first .js name in the folder. Reading a missing folder throws, so a build has to come
 * first.
 */
export const findProgram = (): string => join(folder, readdirSync(folder).find((name) => name.endsWith('.js')) ?? '');

/** Builds the phone's program once for all tests, as text that this machine can run. OMBRIX_KEEP_BUILD=1 keeps the last. */
export default function buildProgram(): void {
    if (process.env.OMBRIX_KEEP_BUILD === '1') return;
    // Clears old output, or findProgram could pick a script left by an earlier build.
    rmSync(output, { recursive: true, force: true });
    const cli = join('node_modules', 'expo', 'bin', 'cli');
    const options = ['--platform', 'android', '--no-bytecode', '--no-minify', '--output-dir', output];
    const built = spawnSync(process.execPath, [cli, 'export', ...options], {
        env: { ...process.env, CI: '1' },
        encoding: 'utf8',
    });
    if (built.status !== 0) throw new Error(`The phone's program does not build:\n${built.stdout}\n${built.stderr}`);
}
