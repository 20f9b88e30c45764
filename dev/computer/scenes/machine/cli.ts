/*
 * Writes one version into two records, that of the computer and that of the current session, as
 * each has its own field for it. Without an argument both return to CURRENT_CLI_VERSION.
 */
import { CURRENT_CLI_VERSION } from '../../records/machineMetadata';
import type { Scene } from '../scene';

export const cli: Scene = {
    name: 'cli',
    usage: '0.9.0|1.2.0|1.4.0',
    help: 'Version of the command line: outdated notice, no "auto" mode, everything offered',
    // The word is stored as given; its form is not checked.
    run: async (computer, [version = CURRENT_CLI_VERSION]) => {
        await computer.machine.updateMetadata((metadata) => {
            metadata.jorviCliVersion = version;
        });
        const session = await computer.session();
        await session.record.updateMetadata((metadata) => {
            metadata.version = version;
        });
        return `The computer and session ${session.id} run ${version}`;
    },
};
