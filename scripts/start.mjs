// Starts the local relay, one simulated computer and the app in the browser.
import { installPackages, root } from './install.mjs';

// npm passes a signal on to its shell only, which ends and leaves this running.
const parent = process.ppid;
const watch = setInterval(() => {
    if (process.ppid === parent) return;
    clearInterval(watch);
    process.kill(process.pid, 'SIGTERM');
}, 500).unref();

await installPackages();
process.chdir(root);
process.argv.splice(1, 1, 'scripts/run.mjs', 'dev/start.ts');
await import('./run.mjs');
