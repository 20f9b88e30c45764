import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, it } from 'vitest';

it.each(['SIGTERM', 'SIGHUP'] as const)(
    'without a terminal all goes on until %s, which clears it away',
    async (signal) => {
        const folder = mkdtempSync(join(tmpdir(), 'ombrix-prompt-'));
        const program = spawn(process.execPath, ['scripts/run.mjs', 'dev/console.ts'], {
            env: { ...process.env, TMPDIR: folder },
            stdio: ['ignore', 'pipe', 'inherit'],
        });
        let said = '';
        for await (const text of program.stdout.iterator({ destroyOnReturn: false })) {
            said += text;
            if (said.includes('"help"')) break;
        }
        await wait(500);
        const relay = /Relay: (\S+)/.exec(said)?.[1] ?? '';
        expect([(await fetch(relay)).status, readdirSync(folder).length]).toEqual([200, 1]);
        program.kill(signal);
        await once(program, 'exit');
        expect(readdirSync(folder)).toEqual([]);
        rmSync(folder, { recursive: true });
    },
);
