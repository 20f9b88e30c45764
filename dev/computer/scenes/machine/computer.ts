/*
 * Flips one switch of the simulated computer with each call: its connection, a restart, or what it
 * offers. Connection and features are separate, so "complete" does not bring an offline computer
 * back. Only "asleep" schedules a second step, which runs after the scene has answered.
 */
import { setTimeout } from 'node:timers/promises';
import { choice, count, type Scene } from '../scene';

export const computerSwitch: Scene = {
    name: 'computer',
    usage: 'offline|online|asleep 20|restart|without-config|without-git|complete',
    help: 'Switches of the computer: away, asleep for n seconds, restarted under the same id, without a feature',
    run: async (computer, [given, value]) => {
        const kind = choice(given, [
            'offline',
            'online',
            'asleep',
            'restart',
            'without-config',
            'without-git',
            'complete',
        ]);
        switch (kind) {
            case 'offline':
                computer.goOffline();
                break;
            case 'online':
                await computer.goOnline();
                break;
            case 'asleep': {
                computer.goOffline();
                // Not awaited, so that the scene answers while the computer sleeps. For that
                // reason a failure needs its own catch below; otherwise it would be an unhandled
                // rejection.
                const wake = async () => {
                    // "asleep 20" waits 20,000 ms. Without a ref the timer does not keep the
                    // process alive just to wake the computer.
                    await setTimeout(count(value, 20) * 1000, undefined, { ref: false });
                    await computer.goOnline();
                };
                wake().catch((error) => computer.log(`The computer could not wake: ${error}`));
                break;
            }
            case 'restart':
                await computer.restart();
                break;
            case 'without-git':
                computer.scratch.hidesGit = true;
                break;
            case 'without-config':
            case 'complete':
                // Both words show Git again, so "without-config" also undoes an earlier
                // "without-git".
                computer.scratch.hidesGit = false;
                await computer.machine.updateMetadata((metadata) => {
                    metadata.features = kind === 'complete' ? ['config'] : [];
                });
        }
        return `The computer is "${kind}"`;
    },
};
