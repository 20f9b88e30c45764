/*
 * Measures the app's sync engine in Node against a simulated world: two loads of a long list of
 * sessions, requests and store writes under a stream of updates, and the memory that many
 * permissions take. The two loads happen in real time, and four measurements read their shared
 * result. The other three go through `inVirtualTime`, where minutes pass as fast as the work
 * allows. Counters are put in place by wrapping functions or subscribing to the store, after the
 * setup and before the part that counts.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { encodeBase64 } from '@/encryption/base64';
import { Encryption } from '@/encryption/encryption';
import { AES256Encryption } from '@/encryption/encryptor';
import { sealText } from '@/encryption/sealedText';
import { random } from '@/platform/cryptography/random';
import { sodium } from '@/platform/cryptography/sodium';
import { sampleMetadata } from '@/sync/storage/testing/sampleRecords';
import { Dice } from '../dev/simulation/dice';
import { quietly } from '../dev/simulation/quietly';
import { World } from '../dev/simulation/simulation';
import { ACCOUNT_SECRET } from '../dev/simulation/stage';
import { VirtualTime } from '../dev/simulation/virtualTime';
import { type Measurement, once } from './measure';

const SESSIONS = 1000;

/** A phone whose network works well. Call `time.install()` before `time.pass()`. */
async function openWorld() {
    // Comes before `Encryption.create`, so that the library has finished loading when keys are
    // made.
    await sodium.ready;
    const encryption = await Encryption.create(ACCOUNT_SECRET);
    const dice = new Dice(1);
    const time = new VirtualTime(() => dice.random());
    const world = new World(encryption, dice, time);
    const phone = world.phones[0]!;
    phone.network.heal();
    return { world, phone, time, encryption };
}

/** Creates sessions with keys of their own, as computers do. */
async function createSessions({ world, encryption }: Awaited<ReturnType<typeof openWorld>>): Promise<void> {
    for (let index = 0; index < SESSIONS; index++) {
        // The metadata is sealed with this key, and the key itself is stored encrypted for the
        // account, so a phone has two things to open for a session it does not know yet. `index %
        // 100` spreads the 1,000 sessions over 100 paths, ten to a path.
        const key = random.bytes(32);
        world.account.sessions.create({
            metadata: await sealText(new AES256Encryption(key), sampleMetadata({ path: `/home/ada/${index % 100}` })),
            dataEncryptionKey: encodeBase64(await encryption.encryptEncryptionKey(key)),
        });
    }
}

/**
 * What one load of the list cost. `opened` adds up the calls that decrypt a session's key and
 * those that put metadata into the cache, so a new session can count twice. `writes` counts the
 * store updates that replaced the `sessions` object.
 */
interface Refresh {
    milliseconds: number;
    opened: number;
    writes: number;
}

/** Loads the list of sessions, and then once more after a single session has changed. */
const measureRefreshes = once(() =>
    quietly(async (): Promise<Refresh[]> => {
        const opened = await openWorld();
        const { world, phone } = opened;
        await createSessions(opened);
        await phone.begin();
        const { encryption } = phone.sync;
        let count = 0;
        let writes = 0;
        // The method loses its `this` when it is taken off the object, so the wrapper passes
        // `encryption` back in with `call`. The wrapper for the cache below does the same with
        // `apply`.
        const { decryptEncryptionKey } = encryption;
        encryption.decryptEncryptionKey = (key) => {
            count++;
            return decryptEncryptionKey.call(encryption, key);
        };
        const { setCachedMetadata } = encryption.cache;
        encryption.cache.setCachedMetadata = (...entry) => {
            count++;
            setCachedMetadata.apply(encryption.cache, entry);
        };
        phone.storage.subscribe((state, before) => {
            // Compares references, so updates that touch other parts of the state are not counted.
            if (state.sessions !== before.sessions) writes++;
        });
        const changed = world.account.sessions.list()[0]!;
        const results: Refresh[] = [];
        for (let round = 0; round < 2; round++) {
            // Also drops what was counted during the pause between the rounds, so the second
            // result holds nothing but the work of its own load.
            [count, writes] = [0, 0];
            const startedAt = performance.now();
            await phone.sync.refreshSessions();
            results.push({ milliseconds: performance.now() - startedAt, opened: count, writes });
            // A load that ended without data would pass for a fast one. The first round must bring
            // the original `seq` of this session, the second round the number raised below.
            if (phone.storage.getState().sessions[changed.id]?.seq !== changed.seq) throw new Error('No list came');
            // Waits, because the app loads the list again when its first connection opens.
            await new Promise((resolve) => setTimeout(resolve, 3_000));
            changed.seq++;
            // The phone knows that its list is valid, unless its user looks at a session that is not in it.
            phone.storage.getState().setCurrentViewingSession('not listed');
        }
        phone.sync.close();
        return results;
    }),
);

/** Runs a measurement in virtual time, on a phone that has been connected for a minute and has a session. */
function inVirtualTime(run: (opened: Awaited<ReturnType<typeof openWorld>>) => Promise<number>): Promise<number> {
    return quietly(async () => {
        const opened = await openWorld();
        // Comes before the session starts and the phone begins, so that the timers they set run on
        // virtual time.
        opened.time.install();
        try {
            await opened.world.agents.startSession();
            await opened.phone.begin();
            await opened.time.pass(60_000);
            return await run(opened);
        } finally {
            // Also reached when a check in `run` throws, so a failed measurement leaves neither an
            // open phone nor the virtual clock behind for the next one.
            opened.phone.sync.close();
            opened.time.uninstall();
        }
    });
}

/**
 * Pushes 100 messages 20 ms apart and counts the calls of `fetch`. Counting starts after the
 * session has been on view for 10 s, which keeps the first load of its messages out. The 10 s at
 * the end let delayed requests come in and be counted too.
 */
const countRequestsOfPushedMessages = () =>
    inVirtualTime(async ({ world, phone, time, encryption }) => {
        const [id] = phone.sessionIds;
        phone.look(id!);
        await time.pass(10_000);
        const { fetch } = globalThis;
        let requests = 0;
        globalThis.fetch = (...request) => {
            requests++;
            return fetch(...request);
        };
        for (let index = 0; index < 100; index++) {
            const record = { role: 'user', content: { type: 'text', text: `Message ${index}` } };
            world.account.sessions.append(id!, [{ content: await encryption.encryptRaw(record) }]);
            await time.pass(20);
        }
        await time.pass(10_000);
        const shown = phone.storage.getState().sessionMessages[id!]?.messages.length;
        // A low number of requests means nothing if messages got lost on the way, so all 100 must
        // show.
        if (shown !== 100) throw new Error(`${shown} messages show`);
        return requests;
    });

const countWritesOfActivity = () =>
    inVirtualTime(async ({ world, phone, time }) => {
        while (phone.sessionIds.length < 100) {
            await world.agents.startSession();
            await time.pass(100);
        }
        // One second of the scene, in which the sessions beat once. Ten such rounds with 100
        // sessions make 1,000 beats, against a limit of 6 writes, so the figure tells whether
        // beats are gathered into shared writes.
        const report = () => {
            for (const id of phone.sessionIds) world.agents.beat(id);
            return time.pass(1_000);
        };
        // This round is not counted. It lets the sessions' first reports reach the store before
        // the subscription starts.
        await report();
        await time.pass(5_000);
        let writes = 0;
        phone.storage.subscribe((state, before) => {
            if (state.sessions !== before.sessions) writes++;
        });
        for (let second = 0; second < 10; second++) await report();
        // Leaves time for writes that the phone holds back, so that they are still counted.
        await time.pass(5_000);
        return writes;
    });

/** The used memory in megabytes, after a garbage collection. */
function memoryInUse(): number {
    // Node offers `gc` only with this flag, and a flag set at run time does not add it to the
    // global object that already exists. A new context is created with it, so the function is
    // taken from there.
    setFlagsFromString('--expose-gc');
    runInNewContext('gc')();
    return process.memoryUsage().heapUsed / 1_000_000;
}

/** An agent asks before each edit, and its agent state lists all earlier decisions. */
const measureMemoryOfPermissions = () =>
    inVirtualTime(async ({ world, phone, time, encryption }) => {
        const [id] = phone.sessionIds;
        phone.look(id!);
        await time.pass(10_000);
        const before = memoryInUse();
        // `completedRequests` lives inside this function, so it can be collected before the memory
        // is read again. The state grows by one edit per round: the last of the 500 holds one open
        // request and 499 completed ones. An edit has two texts of 2,048 characters, which makes
        // the 4 KB.
        const decide = async () => {
            const completedRequests: Record<string, object> = {};
            for (let index = 0; index < 500; index++) {
                const [old_string, new_string] = ['old', 'new'].map((name) =>
                    `${name} ${index} `.padEnd(2_048, 'line '),
                );
                const edit = { file_path: '/home/ada/app/a.ts', old_string, new_string };
                const request = { tool: 'Edit', arguments: edit, createdAt: Date.now() };
                const state = { requests: { [`call${index}`]: request }, completedRequests };
                world.account.sessions.writeAgentState(id!, await encryption.encryptRaw(state));
                await time.pass(100);
                // Added after the state was written, so a request is first seen open and turns up
                // as approved in the next write.
                completedRequests[`call${index}`] = { ...request, status: 'approved', completedAt: Date.now() };
            }
            // No later round lists the last request as completed, so this write does it and leaves
            // no request open.
            world.account.sessions.writeAgentState(id!, await encryption.encryptRaw({ completedRequests }));
        };
        await decide();
        await time.pass(10_000);
        const shown = phone.storage.getState().sessionMessages[id!]?.messages.length;
        if (shown !== 500) throw new Error(`${shown} edits show`);
        return memoryInUse() - before;
    });

export const measurements: Measurement[] = [
    {
        name: `first list of ${SESSIONS} sessions`,
        limit: 1500,
        unit: 'ms',
        measure: async () => (await measureRefreshes())[0]!.milliseconds,
    },
    {
        name: `second list of ${SESSIONS} sessions`,
        limit: 250,
        unit: 'ms',
        measure: async () => (await measureRefreshes())[1]!.milliseconds,
    },
    {
        name: 'records opened by the second list',
        limit: 0,
        unit: '',
        measure: async () => (await measureRefreshes())[1]!.opened,
    },
    {
        name: 'writes of the store by the second list',
        limit: 1,
        unit: '',
        measure: async () => (await measureRefreshes())[1]!.writes,
    },
    {
        name: 'requests while 100 messages are pushed in 2 s',
        limit: 5,
        unit: '',
        measure: countRequestsOfPushedMessages,
    },
    {
        name: 'writes of the store while 100 sessions report each second for 10 s',
        limit: 6,
        unit: '',
        measure: countWritesOfActivity,
    },
    {
        name: 'more memory after 500 answered permissions for edits of 4 KB',
        limit: 40,
        unit: 'MB',
        measure: measureMemoryOfPermissions,
    },
];
