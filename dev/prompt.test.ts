/*
 * Starts the console as a program of its own with an input that gives no lines, and checks that it
 * survives the loss of its terminal but cleans up when it is told to end.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, openSync, readdirSync, rmSync } from 'node:fs';
import { devNull, tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, it } from 'vitest';

it.each([
    ['ends at once', 'r'],
    ['can only be written to, as nohup gives it,', 'w'],
])('with an input that %s all outlives the terminal, until SIGTERM clears it away', async (_, flags) => {
    // A temporary folder for this program alone, so that whatever it leaves there can be counted.
    const folder = mkdtempSync(join(tmpdir(), 'ombrix-prompt-'));
    const program = spawn(process.execPath, ['scripts/run.mjs', 'dev/console.ts'], {
        env: { ...process.env, TMPDIR: folder },
        stdio: [openSync(devNull, flags), 'pipe', 'inherit'],
    });
    let said = '';
    // Leaving the loop would otherwise destroy the stream, and the program could no longer write
    // to its output.
    for await (const text of program.stdout!.iterator({ destroyOnReturn: false })) {
        said += text;
        if (said.includes('"help"')) break;
    }
    program.kill('SIGHUP');
    await wait(500);
    const relay = /Relay: (\S+)/.exec(said)?.[1] ?? '';
    // The relay still answers and the program's one folder is still there.
    expect([(await fetch(relay)).status, readdirSync(folder).length]).toEqual([200, 1]);
    program.kill('SIGTERM');
    await once(program, 'exit');
    expect(readdirSync(folder)).toEqual([]);
    rmSync(folder, { recursive: true });
});
