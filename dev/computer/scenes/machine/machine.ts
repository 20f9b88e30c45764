/*
 * Changes which machines the account lists for this computer, and whether the computer is online.
 * The machines are held twice: in the computer's map by kind, and in the account by id. Adding
 * goes through addMachine, while "remove" has to empty both places itself.
 */
import { minimalMachineMetadata } from '../../records/machineMetadata';
import { choice, type Scene } from '../scene';

export const machine: Scene = {
    name: 'machine',
    usage: 'add|kez|minimal|remove|offline|online',
    help: 'The computer itself: with a Kez sibling, with only the required fields, gone, away, back',
    run: async (computer, [given]) => {
        const { account, machines } = computer;
        switch (choice(given, ['add', 'kez', 'minimal', 'remove', 'offline', 'online'])) {
            case 'add':
                await computer.addMachine('commandLine');
                return 'The computer is in the list';
            case 'kez': {
                const kez = await computer.addMachine('kez');
                // The link is written on the command line's machine and points to the Kez one.
                // Without a command line machine in the map, nothing is linked.
                await machines.get('commandLine')?.updateMetadata((metadata) => {
                    metadata.siblingMachineId = kez.id;
                });
                return 'The computer also offers Kez; it is still one computer';
            }
            case 'minimal':
                // Same kind as "add", but with the metadata handed in.
                await computer.addMachine('commandLine', minimalMachineMetadata(computer.scratch.home));
                return 'The computer says only what it must';
            case 'remove':
                // The ids come from the map, so it can only be cleared after the account's entries
                // are gone.
                for (const { id } of [...machines.values()]) account.machines.remove(id);
                machines.clear();
                return 'The account has no computer any more';
            case 'offline':
                computer.goOffline();
                return 'The computer is offline; "machine online" brings it back';
            case 'online':
                await computer.goOnline();
                return 'The computer is back';
        }
    },
};
