/*
 * Bundles `firstSteps.ts` in memory into a script that sets one global, adds it to a page of the
 * local relay, runs `takeFirstSteps` there against the page's own origin and checks the lines that
 * it reports.
 */
import { build } from 'esbuild';
import { expect, it } from 'vitest';
import { startLocal } from '../../dev/startLocal';
import { openPhone } from './phone';

// Keys, calls and the connection by the browser's own means, without a screen between them and the test.
it('a new account reaches its computer, also past a conflict and a lost line', async () => {
    const { outputFiles } = await build({
        entryPoints: ['dev/firstSteps/firstSteps.ts'],
        bundle: true,
        write: false,
        format: 'iife',
        globalName: 'firstSteps',
        alias: { '@': './src' },
        resolveExtensions: ['.web.ts', '.web.tsx', '.ts', '.tsx', '.mjs', '.js', '.json'],
        define: { 'process.env': '{}' },
    });
    const local = await startLocal({ control: true, tempo: 0 });
    const phone = await openPhone(local.relay.url);
    await phone.page.addScriptTag({ content: outputFiles[0]!.text });
    // This function runs in the browser and sees nothing of the variables out here, so the lines
    // are gathered inside and returned.
    const steps = await phone.page.evaluate(async () => {
        const { firstSteps } = globalThis as unknown as {
            firstSteps: typeof import('../../dev/firstSteps/firstSteps');
        };
        const told: string[] = [];
        await firstSteps.takeFirstSteps(location.origin, (line) => told.push(line));
        return told;
    });
    // `MM` is git's mark for a file changed both in the index and in the working tree.
    expect(steps.join('\n')).toContain('MM src/a.txt');
    await phone.close();
    await local.close();
});
