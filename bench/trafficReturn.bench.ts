/*
 * Measures how many kilobytes reach a phone when its user reopens the app, once with the
 * connection kept and once with it cut. Each run fills one relay account with sessions, lets a
 * phone settle, sends it to the background, and counts arriving text only from just before the
 * phone becomes active again. Relay and network run on the stage's clock, so the waits are
 * simulated milliseconds.
 */
import { encodeBase64 } from '@/encryption/base64';
import { sodium } from '@/platform/cryptography/sodium';
import { sampleMetadata } from '@/sync/storage/testing/sampleRecords';
import { quietly } from '../dev/simulation/quietly';
import { SimulatedNetwork } from '../dev/simulation/simulatedNetwork';
import { SimulatedPhone } from '../dev/simulation/simulatedPhone';
import { SimulatedRelay } from '../dev/simulation/simulatedRelay';
import { ACCOUNT_SECRET, onStage } from '../dev/simulation/stage';
import type { Measurement } from './measure';

const SESSION_COUNT = 500;
/** An agent names its commands in the record of each session, which makes the list of all sessions 1.7 MB long. */
const COMMANDS = Array.from({ length: 80 }, (_, index) => `plugin:command-number-${index}`);

/** Counts what reaches the phone in the half minute after its user has come back to the app. */
const measureReturn = (isLineLost: boolean) =>
    quietly(() =>
        onStage(1, async (encryption, dice, time) => {
            const relay = new SimulatedRelay(() => time.now);
            const publicKey = encodeBase64(sodium.signKeyPairFromSeed(ACCOUNT_SECRET).publicKey);
            const account = relay.accounts.open(publicKey);
            const metadata = await encryption.encryptRaw(sampleMetadata({ slashCommands: COMMANDS }));
            // The metadata is encrypted once and shared, yet each session still carries its full
            // text in the list. A null data key marks a record that is encrypted with the account
            // secret itself.
            for (let count = 0; count < SESSION_COUNT; count++) {
                account.sessions.create({ metadata, dataEncryptionKey: null });
            }
            const network = new SimulatedNetwork(relay, time, dice);
            network.heal();
            network.isOrderly = true;
            network.account = account;
            globalThis.fetch = ((url: string, init: RequestInit) => network.fetch(url, init)) as typeof fetch;
            const credentials = {
                token: relay.signIn(publicKey, 'Ada'),
                secret: encodeBase64(ACCOUNT_SECRET, 'base64url'),
            };
            const phone = new SimulatedPhone('Ada', [], credentials, network, () => {});
            await phone.begin();
            await time.pass(30_000);
            phone.setState('background');
            await time.pass(300_000);
            if (isLineLost) network.cut({ mayRecover: false });
            let bytes = 0;
            // Set only now, so that the list loaded at the start is not counted.
            network.onArrival = ({ text }) => {
                bytes += text.length;
            };
            phone.setState('active');
            await time.pass(30_000);
            phone.sync.close();
            return bytes / 1_000;
        }),
    );

export const measurements: Measurement[] = [
    {
        name: `a return to the app with ${SESSION_COUNT} sessions`,
        limit: 50,
        unit: 'KB',
        // The limit is far below the 1,700 KB of the list, so loading the list again would exceed
        // it.
        measure: () => measureReturn(false),
    },
    {
        // The list, once.
        name: `a return to the app with ${SESSION_COUNT} sessions, when the line has been lost`,
        limit: 2_000,
        unit: 'KB',
        // One list of 1,700 KB stays below the limit; a second one would make 3,400 KB and exceed
        // it.
        measure: () => measureReturn(true),
    },
];
