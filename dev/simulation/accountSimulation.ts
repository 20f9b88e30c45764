/*
 * Plays one seeded course on simulated time. A relay, a network, one phone and other clients are
 * set up around the same account, then random steps change the account or disturb the phone and
 * its connection. After that the network heals, and the phone's storage is compared with the relay
 * twice: first the records, then, once the app has returned to the foreground, pictures and
 * notices. The result lists the differences in words, and an empty list means that none was found.
 */
import { encodeBase64 } from '@/encryption/base64';
import { SecretBoxEncryption } from '@/encryption/encryptor';
import { sodium } from '@/platform/cryptography/sodium';
import type { StorageState } from '@/sync/storage/storageState';
import type { Account } from '../relay/accountContext';
import { SimulatedClients } from './simulatedClients';
import { SimulatedNetwork } from './simulatedNetwork';
import { SimulatedPhone } from './simulatedPhone';
import { SimulatedRelay } from './simulatedRelay';
import { ACCOUNT_SECRET, onStage } from './stage';

const STEPS = 40;
const SLOWEST_OPENING_MS = 60;

/**
 * A phone follows the computers, projects, pictures and notices of its account, which other clients change. Its
 * connection breaks now and then. While it holds, whatever is pushed must show without the next refresh.
 */
export function simulateAccount(seed: number): Promise<string[]> {
    return onStage(seed, async (encryption, dice, time) => {
        const relay = new SimulatedRelay(() => time.now);
        const publicKey = encodeBase64(sodium.signKeyPairFromSeed(ACCOUNT_SECRET).publicKey);
        const account = relay.accounts.open(publicKey);
        const credentials = {
            token: relay.signIn(publicKey, 'Ada'),
            secret: encodeBase64(ACCOUNT_SECRET, 'base64url'),
        };
        const network = new SimulatedNetwork(relay, time, dice);
        // The first comparison rests on this. Otherwise pushes could get lost while the connection
        // holds, and the phone could not know of them.
        network.isOrderly = true;
        network.account = account;
        globalThis.fetch = ((url: string, init: RequestInit) => network.fetch(url, init)) as typeof fetch;
        const phone = new SimulatedPhone('Ada', [], credentials, network, () => {});
        const clients = new SimulatedClients(account, encryption, dice);
        const restart = () => {
            network.cut({ mayRecover: false });
            return phone.restart();
        };

        const { decrypt } = SecretBoxEncryption.prototype;
        // Each opening takes 0 to 59 ms, so a later envelope can be ready before an earlier one.
        // The delay comes from the same dice, so the seed decides it too.
        SecretBoxEncryption.prototype.decrypt = async function (envelopes) {
            await new Promise((resolve) => setTimeout(resolve, dice.below(SLOWEST_OPENING_MS)));
            return decrypt.call(this, envelopes);
        };
        try {
            void phone.begin();
            await time.pass(2_000);
            for (let step = 0; step < STEPS; step++) {
                // The six entries after the clients' events weigh 9 together. If those events
                // weighed 11, a restart would come up in 1 of 20 steps.
                const event = dice.weighted([
                    ...clients.events,
                    [1, restart],
                    [2, () => phone.setState(dice.chance(0.5) ? 'background' : 'active')],
                    [2, () => network.cut({ mayRecover: dice.chance(0.5) })],
                    [1, () => network.die()],
                    [1, () => network.goDown()],
                    [2, () => network.comeBack()],
                ]);
                // Not awaited, so the next step can begin while this one is still under way.
                void event();
                // About one pause in five is drawn from the range up to 20 seconds, the others
                // stay below one second.
                await time.pass(dice.below(dice.chance(0.2) ? 20_000 : 1_000));
            }
            network.heal();
            // In the background, the app fetches nothing when it connects again.
            phone.setState('active');
            await time.pass(90_000);
            // Read before the app leaves and returns, because the refresh on return could hide a
            // push that the phone had missed.
            const differences = compareRecords(account, phone.storage.getState());

            // The app repeats failed requests when somebody returns to it.
            phone.setState('background');
            phone.setState('active');
            await time.pass(10_000);
            return [...differences, ...compareFetched(account, phone.storage.getState())];
        } finally {
            // The prototype is shared by all instances. Without this, the next simulation would
            // wrap the delayed method and add its own delay on top.
            SecretBoxEncryption.prototype.decrypt = decrypt;
            phone.sync.close();
        }
    });
}

/** One thing to compare: its name for the report, its value on the phone, and its value at the relay. */
type Comparison = [what: string, shown: unknown, stored: unknown];

function compareRecords({ machines, sessions, projects }: Account, state: StorageState): string[] {
    return tellDifferences([
        ...Object.keys(state.machines).map((id): Comparison => [`existence of ${id}`, true, !!machines.get(id)]),
        // The phone does not believe an empty list, which may be a fault of the relay.
        ...(sessions.list().length > 0 ? Object.keys(state.sessions) : []).map(
            (id): Comparison => [`existence of ${id}`, true, !!sessions.get(id)],
        ),
        ...machines.list().flatMap(({ id, active, metadataVersion, daemonStateVersion }): Comparison[] => {
            // The version of a name counts only if the metadata is there as well. With version 3
            // but null metadata, the report says null, not 3.
            const held = state.machines[id];
            return [
                [`presence of ${id}`, held?.active, active],
                [`name of ${id}`, held?.metadata && held.metadataVersion, metadataVersion],
                [`state of ${id}`, held?.daemonStateVersion, daemonStateVersion],
            ];
        }),
        ...sessions.list().flatMap(({ id, active, projectId }): Comparison[] => {
            const held = state.sessions[id];
            // If the relay has no such project, both sides are undefined and nothing is told.
            const project = projectId ? projects.get(projectId) : undefined;
            return [
                [`presence of ${id}`, held?.active, active],
                [`project of ${id}`, held?.projectId, projectId],
                [
                    `name of ${projectId}`,
                    project && state.projects[project.id]?.metadataVersion,
                    project?.metadataVersion,
                ],
            ];
        }),
    ]);
}

function compareFetched({ sessions, projects, feed }: Account, state: StorageState): string[] {
    return tellDifferences([
        ...sessions.list().flatMap(({ id, avatar, projectId }): Comparison[] => {
            // Sessions of the same project each compare its picture, so one difference can be told
            // more than once.
            const project = projectId ? projects.get(projectId) : undefined;
            return [
                [`picture of ${id}`, state.sessions[id]?.avatar?.ref, avatar?.ref],
                [`picture of ${projectId}`, project && state.projects[project.id]?.avatar?.ref, project?.avatar?.ref],
            ];
        }),
        ...feed
            .list()
            .map(({ id }): Comparison => [`notice ${id}`, state.feedItems.some((item) => item.id === id), true]),
    ]);
}

function tellDifferences(comparisons: readonly Comparison[]): string[] {
    // Null and undefined count as equal, but false does not equal them. So a computer that the
    // phone lacks is told even if it is inactive at the relay.
    return comparisons.flatMap(([what, shown, stored]) =>
        (shown ?? null) === (stored ?? null) ? [] : `the ${what} is ${shown}, not ${stored}`,
    );
}
