import { spawnSync } from 'node:child_process';
import { createInterface, type Interface } from 'node:readline';
import type { Local } from './startLocal';

/**
 * After "npm start &" the terminal belongs to another program, and the system stops a background program that reads
 * from it.
 */
function isInBackground(): boolean {
    const { stdout } = spawnSync('ps', ['-o', 'pgid=', '-o', 'tpgid=', '-p', `${process.pid}`], { encoding: 'utf8' });
    const [, group, foreground] = /(\d+)\s+(\d+)/.exec(stdout ?? '') ?? [];
    return process.stdin.isTTY && group !== foreground;
}

/**
 * The lines that a person types, until the input ends. An input that cannot be read, as with nohup, counts as ended.
 */
async function* linesOf(prompt: Interface): AsyncGenerator<string> {
    try {
        yield* prompt;
    } catch {}
}

/** Plays each line that a person types on the simulated computer, until they leave. */
export async function runPrompt(local: Local): Promise<void> {
    const forever = new Promise<void>(() => {});
    if (isInBackground()) return forever;
    console.log('"help" lists what this computer can play.');
    const prompt = createInterface({ input: process.stdin, output: process.stdout, prompt: '> ' });
    prompt.prompt();
    for await (const line of linesOf(prompt)) {
        if (['exit', 'quit'].includes(line.trim())) return;
        if (line.trim()) {
            try {
                console.log(await local.command(line));
            } catch (error) {
                console.error(error instanceof Error ? error.message : error);
            }
        }
        prompt.prompt();
    }
    // Without a terminal the input ends at once, which does not mean that somebody wants to leave.
    if (!process.stdin.isTTY) await forever;
}
