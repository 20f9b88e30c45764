import { runCommand } from './computer/command';
import { Computer, type ComputerOptions } from './computer/computer';
import type { PaceOptions } from './computer/pace';
import { openPairing } from './computer/pairing';
import { openTestAccount, type TestAccount } from './computer/testAccount';
import type { RelayOptions } from './relay/relayTypes';
import type { Relay } from './relay/startRelay';
import { startRelay } from './relay/startRelay';

export interface LocalOptions extends PaceOptions, Pick<ComputerOptions, 'onJoined'>, Omit<RelayOptions, 'runCommand'> {
    /**
     * Joins the computer to a fixed account, whose secret it knows, instead of waiting for a phone to pair it.
     * Scenes with settings, projects or artifacts need that.
     */
    testAccount?: string | boolean;
}

export interface Local {
    relay: Relay;
    computer: Computer;
    /** The fixed account, if the options ask for one. */
    testAccount?: TestAccount;
    /** Returns a new link each time, because a phone can answer each link only once. */
    pairingLink(): Promise<string>;
    /** Plays a scene, as if somebody typed this line at the prompt. */
    command(line: string): Promise<string>;
    close(): Promise<void>;
}

/** A relay and one computer that live in this process and end with it. */
export async function startLocal({
    tempo,
    seed,
    testAccount,
    onJoined,
    ...options
}: LocalOptions = {}): Promise<Local> {
    const command = (line: string) => runCommand(computer, line);
    const relay = await startRelay({ ...options, runCommand: command });
    const computer = await Computer.start({ relay, tempo, seed, onJoined, log: options.log });
    let account: TestAccount | undefined;
    if (testAccount) {
        account = await openTestAccount(relay, testAccount === true ? undefined : testAccount);
        await computer.join(account.account, account.keys);
    }
    return {
        relay,
        computer,
        testAccount: account,
        pairingLink: async () => (await openPairing(computer)).link,
        command,
        close: async () => {
            await computer.close();
            await relay.close();
        },
    };
}
