import { quietly } from './simulation/quietly';
import { runTour } from './tour/runTour';

// Shows what the app does without its screens. `--log` adds what the app itself says.
const { log } = console;
const tour = () => runTour((line) => log(`• ${line}`));
await (process.argv.includes('--log') ? tour() : quietly(tour));
process.exit();
