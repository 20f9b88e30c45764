// Proves that the app works. Usage: npm test [-- stage …]; the stages are listed below.
import { spawn } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join, relative } from 'node:path';
import { stripVTControlCharacters } from 'node:util';
import { cacheFolder, root } from './install.mjs';

/** The tools' own scripts: on Windows those in ".bin" need a shell, which would take a path apart at its blanks. */
const tools = {
    tsc: 'node_modules/typescript/bin/tsc',
    biome: 'node_modules/@biomejs/biome/bin/biome',
    vitest: 'node_modules/vitest/vitest.mjs',
    expo: 'node_modules/expo/bin/cli',
};
const output = join(cacheFolder, 'test');
mkdirSync(output, { recursive: true });

/** Runs a script in Node to its end; true when it succeeded. */
function run(script, args = [], env = {}) {
    return new Promise((resolve) => {
        const child = spawn(process.execPath, [script, ...args], {
            cwd: root,
            stdio: 'inherit',
            env: { ...process.env, ...env },
        });
        child.on('error', (error) => {
            console.error(error.message);
            resolve(false);
        });
        child.on('exit', (code) => resolve(code === 0));
    });
}

/** One check that passes or fails as a whole. */
const check = async (script, args, env) => ({ failed: (await run(script, args, env)) ? 0 : 1, total: 1 });

/** Listed once more at the very end, for whoever sees only the last lines of a run. */
const failures = [];

/** The tests of a file share a stage, so the first failure may have caused those that follow. */
function firstFailure({ name, status, message, assertionResults }) {
    if (status !== 'failed') return [];
    const failed = assertionResults.filter((test) => test.status === 'failed');
    const file = relative(root, name);
    const why = stripVTControlCharacters(failed[0]?.failureMessages[0] ?? message);
    const line = why.split(`${file}:`)[1]?.match(/^\d+/)?.[0];
    const more = failed.length > 1 ? ` (and ${failed.length - 1} after it)` : '';
    return `${file}${line ? `:${line}` : ''}${more}: ${why.split('\n')[0].slice(0, 160)}`;
}

/** A vitest run, counted test by test. */
async function tests(name, args) {
    const report = join(output, `${name}.json`);
    rmSync(report, { force: true });
    const ok = await run(tools.vitest, [
        'run',
        ...args,
        // A forgotten `it.only` would pass over all the other tests of its file.
        '--allowOnly=false',
        '--reporter=default',
        '--reporter=json',
        `--outputFile=${report}`,
    ]);
    try {
        const { numPassedTests, numFailedTests, testResults } = JSON.parse(readFileSync(report, 'utf8'));
        failures.push(...testResults.flatMap(firstFailure));
        const failed = Math.max(numFailedTests, ok ? 0 : 1);
        return { failed, total: numPassedTests + failed };
    } catch {
        return { failed: 1, total: 1 };
    }
}

const stages = {
    types: async () => {
        if (!(await run('scripts/routeTypes.mjs'))) return { failed: 1, total: 1 };
        const phone = await check(tools.tsc, ['--noEmit']);
        const browser = await check(tools.tsc, ['--noEmit', '-p', 'tsconfig.browser.json']);
        return { failed: phone.failed + browser.failed, total: 2 };
    },
    lint: async () => {
        const style = await check(tools.biome, ['ci', '--colors=off', '.']);
        const house = await check('scripts/checkHouse.mjs');
        return { failed: style.failed + house.failed, total: 2 };
    },
    unit: () => tests('unit', []),
    android: async () => {
        const options = ['--platform', 'android', '--output-dir', join(output, 'android')];
        const bytecode = await check(tools.expo, ['export', ...options], { CI: '1' });
        const screens = await tests('phone', ['--config', 'vitest.phone.config.mts']);
        return { failed: bytecode.failed + screens.failed, total: bytecode.total + screens.total };
    },
    browser: async () => {
        const { findChromium } = await import('./chromium.mjs');
        try {
            process.env.OMBRIX_CHROMIUM = await findChromium();
        } catch ({ message }) {
            console.error(message);
            failures.push(message);
            return { failed: 1, total: 1 };
        }
        return tests('browser', ['--config', 'vitest.browser.config.mts']);
    },
};

const asked = process.argv.slice(2);
const unknown = asked.filter((name) => !(name in stages));
if (unknown.length > 0) {
    console.error(`No stage "${unknown.join('", "')}". There are: ${Object.keys(stages).join(', ')}.`);
    process.exit(2);
}

let passed = 0;
let failed = 0;
const summary = [];
async function play(name) {
    console.log(`\n── ${name} ──`);
    const start = Date.now();
    const result = await stages[name]();
    failed += result.failed;
    passed += result.total - result.failed;
    const seconds = ((Date.now() - start) / 1000).toFixed(1);
    summary.push(`${result.failed === 0 ? 'ok    ' : 'FAILED'} ${name.padEnd(8)} ${seconds} s`);
}

const chosen = asked.length > 0 ? asked : Object.keys(stages);
// The tests of two stages mostly wait, so these run beside each other.
for (const together of [['types'], ['lint'], ['unit', 'android'], ['browser']]) {
    await Promise.all(together.filter((name) => chosen.includes(name)).map(play));
}
console.log(`\n${[...summary, ...failures].join('\n')}\n`);
console.log(`${passed} passed, ${failed} failed`);
process.exit(failed === 0 ? 0 : 1);
