/*
 * Feeds a small program to the Hermes compiler that belongs to the installed react-native, and
 * reads the optimised intermediate code that it prints. The program itself never runs.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

/**
 * The object is begun before the second await and filled after it, and the two branches meet in
 * one returned value. The assignment to globalThis keeps the function in use.
 */
const program = `
    async function take(answer, has) {
        await answer.begin();
        return has ? { body: await answer.read() } : {};
    }
    globalThis.take = take;
`;

test('the compiler of release builds hands on the object that an awaited value was put into', () => {
    const folder = mkdtempSync(join(tmpdir(), 'ombrix-compiler-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    writeFileSync(join(folder, 'program.js'), program);
    const reactNative = createRequire(import.meta.url).resolve('react-native/package.json');
    // Resolved from react-native's own place, so that its compiler is tested and not another copy.
    const compiler = dirname(createRequire(reactNative).resolve('hermes-compiler/package.json'));
    const system = { darwin: 'osx', win32: 'win64' }[process.platform] ?? 'linux64';
    const steps = execFileSync(
        join(compiler, 'hermesc', `${system}-bin`, 'hermesc'),
        ['-O', '-dump-ir', join(folder, 'program.js')],
        { encoding: 'utf8' },
    );
    // After the pause the function has to load the object from where it was kept. The register from before is empty.
    const filled = steps.match(/DefineOwnPropertyInst .*(%\d+): object, "body"/)?.[1];
    // A PhiInst joins the values of the branches. If "body" is put into %12, %12 must also be what
    // arrives here. If no such line was found, `filled` is undefined and the test fails too.
    expect(steps).toMatch(new RegExp(`PhiInst .*${filled}: object`));
});
