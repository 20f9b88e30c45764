/*
 * Runs the real installer in a throwaway folder, with a small script played in place of npm. The
 * hooks give each test a fresh copy of scripts/ with its own lock file and bin folder. The played
 * npm lays out the packages and adds a line to `notes`, so the lines there count the
 * installations, while "started" in the output shows that the installer succeeded. The tests share
 * `clone`, so they must run one after another.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { scripts } from '../package.json';

/** Does what npm ci does to a folder, and notes how it was called. */
const PLAYED_NPM = `#!${process.execPath}
const { appendFileSync, mkdirSync, readFileSync, rmSync, writeFileSync } = require('node:fs');
appendFileSync('notes', process.argv.slice(2).join(' ') + '\\n');
writeFileSync('pid', String(process.pid));
rmSync('node_modules', { recursive: true, force: true });
const { packages } = JSON.parse(readFileSync('package-lock.json', 'utf8'));
for (const [path, { version, optional }] of Object.entries(packages)) {
    if (!path || optional) delete packages[path];
    else {
        mkdirSync(path, { recursive: true });
        writeFileSync(path + '/package.json', JSON.stringify({ version, main: 'main.js' }));
        writeFileSync(path + '/main.js', 'exports.transformSync = () => {}');
    }
}
setTimeout(() => {
    writeFileSync('node_modules/.package-lock.json', JSON.stringify({ packages }));
    process.exit();
}, Number(process.env.PLAYED_MS ?? 0));
`;
/**
 * The installer loads esbuild as a last check, so every lock file here has to name it. The entry
 * '' is the project itself, which the installer skips.
 */
const lock = (packages) =>
    JSON.stringify({ packages: { '': {}, 'node_modules/esbuild': { version: '1' }, ...packages } });
/**
 * The played npm leaves out the optional package. The installer must accept that it is missing, or
 * each start would install anew.
 */
const PACKAGES = {
    'node_modules/a': { version: '1' },
    'node_modules/forAnotherSystem': { version: '1', optional: true },
};

let clone;
const at = (path) => join(clone, path);
const notes = () => (existsSync(at('notes')) ? readFileSync(at('notes'), 'utf8').trim().split('\n') : []);

beforeEach(() => {
    // The space and the "ä" are percent-encoded in import.meta.url, so the installer finds its
    // root only if it decodes them.
    clone = mkdtempSync(join(tmpdir(), 'ombrix ä '));
    cpSync('scripts', at('scripts'), { recursive: true });
    writeFileSync(at('package-lock.json'), lock(PACKAGES));
    mkdirSync(at('bin'));
    writeFileSync(at('bin/npm'), PLAYED_NPM, { mode: 0o755 });
    // These do nothing and succeed, so that a command that calls them starts no real tool.
    for (const name of ['expo', 'biome']) writeFileSync(at(`bin/${name}`), '#!/bin/sh\n', { mode: 0o755 });
});
afterEach(() => rmSync(clone, { recursive: true, force: true }));

/** Starts a command as npm does, with a shell between npm and the program. */
function start(env = {}, command = 'node scripts/install.mjs && echo started') {
    // The clone's bin comes first and hides the real npm. The folder of the running Node follows,
    // so that the shell finds the same one.
    const path = [at('bin'), dirname(process.execPath), process.env.PATH].join(delimiter);
    const shell = spawn('sh', ['-c', command], {
        cwd: clone,
        env: { ...process.env, PATH: path, npm_lifecycle_event: 'start', ...env },
        stdio: ['ignore', 'pipe', 'pipe'],
    });
    let said = '';
    for (const stream of [shell.stdout, shell.stderr]) stream.on('data', (data) => (said += data));
    // "close" comes only when both pipes are shut, so the text is complete. The installer and npm
    // inherit the pipes, so this waits for them too, even if the shell was killed before.
    return { shell, said: once(shell, 'close').then(() => said) };
}
const started = expect.stringMatching(/^started$/m);

// A new clone has no packages, so a command that runs the installer leaves one note. How the rest
// of the command ends is not looked at.
test.each(Object.entries(scripts))('npm run %s begins by installing', async (_, command) => {
    await start({}, `${command} nothing`).said;
    expect(notes()).toHaveLength(1);
});

// Each damage is done to a complete installation. With lock(), for example, node_modules/a is
// still installed as version 1 but wanted by nobody, and "1" differs from undefined.
test.each([
    ['nothing is there', () => rmSync(at('node_modules'), { recursive: true })],
    ['an installation was broken off', () => rmSync(at('node_modules/.package-lock.json'))],
    ['a package was deleted', () => rmSync(at('node_modules/a'), { recursive: true })],
    [
        'the lock file names another version',
        () => writeFileSync(at('package-lock.json'), lock({ 'node_modules/a': { version: '2' } })),
    ],
    ['the lock file names a package no more', () => writeFileSync(at('package-lock.json'), lock())],
    [
        'the packages are those of another system',
        () => writeFileSync(at('node_modules/esbuild/main.js'), 'throw Error()'),
    ],
])('packages are installed anew when %s', async (_, damage) => {
    expect(await start().said).toEqual(started);
    damage();
    expect(await start().said).toEqual(started);
    expect(await start().said).toEqual(started);
    // Three starts leave two notes: the first start and the one after the damage install, and the
    // last finds everything in place.
    expect(notes()).toEqual([1, 2].map(() => expect.stringMatching(/^ci .*--include=dev/)));
});

test('of two that start at once one installs, and the other waits for it', async () => {
    // Ten seconds outlast the 16 beats of 500 ms, eight seconds in all, after which a silent mark
    // counts as abandoned. The second would install too if the first did not keep writing it.
    const both = [start({ PLAYED_MS: '10000' }), start({ PLAYED_MS: '10000' })];
    expect(await Promise.all(both.map(({ said }) => said))).toEqual([started, started]);
    expect(notes()).toHaveLength(1);
});

test('a killed installer stops nobody', async () => {
    // Nobody writes this mark again, so the installer removes it after about eight seconds and
    // goes on.
    writeFileSync(at('.installing'), '');
    expect(await start().said).toEqual(started);
});

test('when npm start is killed its installation ends as well, and the next start begins anew', async () => {
    const { shell, said } = start({ PLAYED_MS: '60000' });
    // The played npm writes its pid before it makes any package, so the pid can be read below once
    // this folder is there.
    await vi.waitFor(() => expect(existsSync(at('node_modules/a'))).toBe(true), 9_000);
    // The signal goes to the shell alone. The installer beneath it has to notice the end, kill npm
    // and remove the mark.
    shell.kill();
    expect(await said).not.toEqual(started);
    // Signal 0 only asks whether the process exists, and ESRCH says that it does not.
    expect(() => process.kill(Number(readFileSync(at('pid'), 'utf8')), 0)).toThrow('ESRCH');
    expect(existsSync(at('.installing'))).toBe(false);
    expect(await start().said).toEqual(started);
});
