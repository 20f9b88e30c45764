// Starts the local relay, one simulated computer and the app in the browser.
import { spawn } from 'node:child_process';
import { installPackages, root } from './install.mjs';

installPackages();
const child = spawn(process.execPath, ['scripts/run.mjs', 'dev/start.ts', ...process.argv.slice(2)], {
    cwd: root,
    stdio: 'inherit',
});
// Ctrl-C reaches the whole group; the child closes what it opened before it ends.
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => signal === 'SIGTERM' && child.kill(signal));
child.on('exit', (code) => process.exit(code ?? 0));
