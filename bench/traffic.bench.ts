import { encodeBase64 } from '@/encryption/base64';
import { sodium } from '@/platform/cryptography/sodium';
import { Sync } from '@/sync/engine/syncEngine';
import { GitStatusSync } from '@/sync/ops/gitStatusSync';
import { SocketClient } from '@/sync/relay/socket/socketClient';
import { storage } from '@/sync/storage/storage';
import { idleFacilities } from '../dev/simulation/idleFacilities';
import { quietly } from '../dev/simulation/quietly';
import { SimulatedAgents } from '../dev/simulation/simulatedAgents';
import { SimulatedNetwork } from '../dev/simulation/simulatedNetwork';
import { SimulatedRelay } from '../dev/simulation/simulatedRelay';
import { ACCOUNT_SECRET, onStage } from '../dev/simulation/stage';
import { type Measurement, once } from './measure';

const MINUTE = 60;

/** Counts the requests and remote calls that the app makes in a minute while one agent works. */
const countTraffic = once(() =>
    quietly(() =>
        onStage(1, async (encryption, dice, time) => {
            const relay = new SimulatedRelay(() => time.now);
            const publicKey = encodeBase64(sodium.signKeyPairFromSeed(ACCOUNT_SECRET).publicKey);
            const account = relay.accounts.open(publicKey);
            const network = new SimulatedNetwork(relay, time, dice);
            network.heal();
            let count = 0;
            globalThis.fetch = ((url: string, init: RequestInit) => {
                count++;
                return network.fetch(url, init);
            }) as typeof fetch;
            const bash = async () => {
                count++;
                return { success: true, stdout: '', stderr: '', exitCode: 0 };
            };

            let leave = () => {};
            const facilities = idleFacilities(storage);
            const sync = new Sync({
                ...facilities,
                operations: { ...facilities.operations, gitStatus: new GitStatusSync(bash) },
                socket: new SocketClient({ open: network.open }),
                lifecycle: {
                    current: () => 'active',
                    subscribe: (listener) => {
                        leave = () => listener('background');
                        return () => {};
                    },
                },
                unsentStore: { load: () => [], save: () => {} },
                pendingSettings: { load: () => ({}), save: () => {} },
            });
            const agents = new SimulatedAgents(account, encryption, dice);
            await agents.startSession();
            await sync.restore({
                token: relay.signIn(publicKey, 'Ada'),
                secret: encodeBase64(ACCOUNT_SECRET, 'base64url'),
            });
            const workForMinute = async () => {
                count = 0;
                for (let second = 0; second < MINUTE; second++) {
                    void agents.work(agents.sessionIds[0]!);
                    await time.pass(1_000);
                }
                return count;
            };
            // The first minute is not counted, because the app also loads its lists in it.
            await workForMinute();
            const atHome = await workForMinute();
            leave();
            const inBackground = await workForMinute();
            sync.close();
            return { atHome, inBackground };
        }),
    ),
);

export const measurements: Measurement[] = [
    {
        name: 'one agent at work, with the home open',
        limit: 10,
        unit: 'calls/min',
        measure: async () => (await countTraffic()).atHome,
    },
    {
        name: 'one agent at work, with the app kept alive in the background',
        limit: 0,
        unit: 'calls/min',
        measure: async () => (await countTraffic()).inBackground,
    },
];
