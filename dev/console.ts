/*
 * Starts a relay and a simulated computer from the command line, prints how to sign in, and hands
 * the terminal to the prompt until the person leaves.
 */
import { parseArgs } from 'node:util';
import { runPrompt } from './prompt';
import { startLocal } from './startLocal';

const USAGE = `Usage: node scripts/run.mjs dev/console.ts [options]
  --port N       the relay's port (any free one)
  --account      joins the computer to the fixed test account instead of waiting for a phone
  --tempo N      pace of the agents: 1 as in life, 0 without pauses
  --seed N       the same turns at every run`;

const { values } = parseArgs({
    options: {
        port: { type: 'string' },
        account: { type: 'boolean' },
        tempo: { type: 'string' },
        seed: { type: 'string' },
        help: { type: 'boolean', short: 'h' },
    },
});
if (values.help) {
    console.log(USAGE);
    process.exit();
}

/**
 * An option left out stays undefined, which leaves the choice to `startLocal`, while `--tempo 0`
 * becomes a real 0.
 */
const numeric = (text: string | undefined) => (text === undefined ? undefined : Number(text));
const local = await startLocal({
    port: numeric(values.port),
    tempo: numeric(values.tempo),
    seed: numeric(values.seed),
    testAccount: values.account,
    control: true,
    log: (line) => console.log(line),
});

console.log(`Relay: ${local.relay.url}`);
if (local.testAccount) console.log(`Secret key of the test account: ${local.testAccount.credentials.secret}`);
else console.log(await local.command('pair'));
// Returns after "exit" or "quit", or when the input of a terminal ends. Without a terminal, or in
// the background, it waits forever and the lines below are not reached.
await runPrompt(local);
await local.close();
process.exit();
