// Takes the first steps of a new account, against a relay and a computer that live as long.
// Usage: node scripts/run.mjs dev/firstSteps/run.ts
import { startLocal } from '../startLocal';
import { takeFirstSteps } from './firstSteps';

const { log } = console;
// The app's own words would drown the steps; errors still show.
for (const level of ['log', 'info', 'debug'] as const) console[level] = () => {};

const local = await startLocal({ control: true, tempo: 0 });
await takeFirstSteps(local.relay.url, log).finally(() => local.close());
process.exit();
