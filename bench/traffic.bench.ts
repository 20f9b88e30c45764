/*
 * Runs the app's real sync engine against a simulated relay and network, and counts what it asks
 * for and receives. One run plays an agent at work, first with the app open and then in the
 * background. The other lets an agent write in a real git repository and answers the app's
 * commands by running them there. Both pass virtual time second by second and are kept, so that
 * two figures can come from the same run.
 */
import { spawnSync } from 'node:child_process';
import { encodeBase64 } from '@/encryption/base64';
import type { AppLifecycleState } from '@/platform/app/appLifecycle.types';
import { sodium } from '@/platform/cryptography/sodium';
import { Sync } from '@/sync/engine/syncEngine';
import { GitStatusSync } from '@/sync/ops/gitStatusSync';
import type { sessionBash } from '@/sync/ops/sessionFiles';
import { SocketClient } from '@/sync/relay/socket/socketClient';
import { storage } from '@/sync/storage/storage';
import { delay } from '@/utils/async/time';
import { Listeners } from '@/utils/listeners';
import { manyPaths } from '../dev/computer/scratch/manyPaths';
import { createCleanRepository } from '../dev/computer/scratch/repository';
import { ScratchArea } from '../dev/computer/scratch/scratchArea';
import { scratchEnvironment } from '../dev/computer/scratch/shell';
import { idleFacilities } from '../dev/simulation/idleFacilities';
import { quietly } from '../dev/simulation/quietly';
import { SimulatedAgents } from '../dev/simulation/simulatedAgents';
import { SimulatedNetwork } from '../dev/simulation/simulatedNetwork';
import { SimulatedRelay } from '../dev/simulation/simulatedRelay';
import { ACCOUNT_SECRET, onStage } from '../dev/simulation/stage';
import { type Measurement, once } from './measure';

/**
 * In seconds, because the loops below let one second pass at a time.
 */
const MINUTE = 60;

interface Stage {
    agents: SimulatedAgents;
    sync: Sync;
    sessionId: string;
    /** Lets a second pass. */
    second: () => Promise<void>;
    /** Puts the app away. */
    leave: () => void;
}

interface Traffic {
    /** Called for each request to the relay. */
    onRequest?: () => void;
    /** Called with the size of whatever reaches the phone. */
    onArrival?: (bytes: number) => void;
    /**
     * Stands in for the remote shell through which the app asks for the git status.
     */
    bash: typeof sessionBash;
}

/** The app with one session, on a good network and in virtual time. */
function onPhone<Result>({ onRequest, onArrival, bash }: Traffic, play: (stage: Stage) => Promise<Result>) {
    return quietly(() =>
        onStage(1, async (encryption, dice, time) => {
            // Handed over as a function, so that the relay reads the virtual clock afresh each
            // time it asks.
            const relay = new SimulatedRelay(() => time.now);
            const publicKey = encodeBase64(sodium.signKeyPairFromSeed(ACCOUNT_SECRET).publicKey);
            const account = relay.accounts.open(publicKey);
            const network = new SimulatedNetwork(relay, time, dice);
            network.heal();
            // The size is the number of characters, which equals the bytes as long as the text is
            // plain ASCII.
            network.onArrival = ({ text }) => onArrival?.(text.length);
            // Replaced before the engine is built and restored, so that its requests through the
            // global fetch are counted and stay within the simulation.
            globalThis.fetch = ((url: string, init: RequestInit) => {
                onRequest?.();
                return network.fetch(url, init);
            }) as typeof fetch;

            let appState: AppLifecycleState = 'active';
            const changes = new Listeners<[AppLifecycleState]>();
            // The state can be asked for and listened to. Both ways have to agree, so a change
            // must set appState and tell the listeners, as leave does.
            const lifecycle = { current: () => appState, subscribe: changes.subscribe };
            const facilities = idleFacilities(storage);
            const sync = new Sync({
                ...facilities,
                operations: { ...facilities.operations, gitStatus: new GitStatusSync(bash, lifecycle) },
                socket: new SocketClient({ open: network.open }),
                lifecycle,
                unsentStore: { load: () => [], save: () => {} },
                pendingSettings: { load: () => ({}), save: () => {} },
            });
            const agents = new SimulatedAgents(account, encryption, dice);
            // The session exists before the app signs in, which is also why the first session id
            // can be relied on below.
            await agents.startSession();
            await sync.restore({
                token: relay.signIn(publicKey, 'Ada'),
                secret: encodeBase64(ACCOUNT_SECRET, 'base64url'),
            });
            const result = await play({
                agents,
                sync,
                sessionId: agents.sessionIds[0]!,
                second: () => time.pass(1_000),
                leave: () => {
                    // Set before the listeners are told, so that one that asks for the current
                    // state gets the new one.
                    appState = 'background';
                    changes.tell(appState);
                },
            });
            sync.close();
            return result;
        }),
    );
}

/** Counts the requests and remote calls that the app makes in a minute while one agent works. */
const countTraffic = once(() => {
    let count = 0;
    // Answers at once with success and no output, so the calls are counted without any git behind
    // them.
    const bash = async () => {
        count++;
        return { success: true, stdout: '', stderr: '', exitCode: 0 };
    };
    return onPhone({ onRequest: () => count++, bash }, async ({ agents, sessionId, second, leave }) => {
        const workForMinute = async () => {
            // Starting from zero makes the result the count of this minute and not of the run so
            // far.
            count = 0;
            for (let passed = 0; passed < MINUTE; passed++) {
                // Not awaited, because the clock moves on in the next call, while the work is
                // under way.
                void agents.work(sessionId);
                await second();
            }
            return count;
        };
        // The first minute is not counted, because the app also loads its lists in it.
        await workForMinute();
        const atHome = await workForMinute();
        leave();
        // Counting goes on right after the app is put away, with no minute to settle. Calls in the
        // very first second in the background count too.
        return { atHome, inBackground: await workForMinute() };
    });
});

/** Longer than git rests between two looks. */
const LAST_LOOK_SECONDS = 40;
const CHANGED_FILES = 200;
const NEW_FILES = 50_000;

/**
 * Ten minutes in the session of an agent that uses a tool every ten seconds, in a real repository in which git does not
 * ignore the packages. Two of three tools write.
 */
const watchAgent = once(async () => {
    const area = new ScratchArea();
    const repository = await createCleanRepository(area, 'large');
    const write = (content: string) =>
        repository.write(Object.fromEntries(manyPaths(CHANGED_FILES).map((path, at) => [path, `${content} ${at}\n`])));
    // The first content is committed and then replaced by the second. This leaves 200 tracked
    // files with one changed line each, which git counts as 200 added lines.
    write('first');
    await repository.commit('Grow');
    write('second');
    // Written after the commit, so that git meets these 50,000 empty files as untracked.
    repository.write(Object.fromEntries(manyPaths(NEW_FILES).map((path) => [`node_modules/${path}`, ''])));

    // Shared by the shell below and the network's arrivals, and reset once the app has loaded.
    let [commands, bytes] = [0, 0];
    const bash: typeof sessionBash = async (_, { command }) => {
        commands++;
        const env = scratchEnvironment(area);
        const begin = process.hrtime.bigint();
        // Node ends a command whose output exceeds its default buffer, and a list of this many
        // files can be long.
        const options = { cwd: repository.path, env, encoding: 'utf8', maxBuffer: 1e9 } as const;
        const { status, stdout, stderr } = spawnSync('sh', ['-c', command], options);
        // The command blocks for its real duration, which the virtual clock does not see, so that
        // duration is waited out here. 250,000,000 nanoseconds become 250 milliseconds.
        await delay(Number(process.hrtime.bigint() - begin) / 1e6);
        // The status is null when a signal ended the command, which is passed on as exit code 1.
        const answer = { success: status === 0, exitCode: status ?? 1, stdout, stderr };
        // Sealed answers come in base64.
        bytes += (JSON.stringify(answer).length * 4) / 3;
        return answer;
    };
    const watch = async ({ agents, sync, sessionId, second }: Stage) => {
        // The app loads its lists first.
        for (let passed = 0; passed < MINUTE; passed++) await second();
        // Leaves out what the app asked for and received while it loaded.
        [commands, bytes] = [0, 0];
        storage.getState().setCurrentViewingSession(sessionId);
        sync.onSessionVisible(sessionId);
        let lines = 0;
        for (let passed = 0; passed < 10 * MINUTE; passed++) {
            // Seconds 0, 30 and 60 read, while 10, 20, 40 and 50 write. Ten minutes hold 60 calls,
            // 40 of them writes.
            const isWriting = passed % 30 !== 0;
            if (passed % 10 === 0) {
                if (isWriting) {
                    // Each write makes the file longer than the one before, so an outdated status
                    // cannot pass for the latest. The last write, at second 590, leaves 590 lines.
                    lines = passed;
                    repository.write({ 'README.md': 'line\n'.repeat(lines) });
                }
                void agents.callTool(sessionId, isWriting ? 'Edit' : 'Read');
            }
            await second();
        }
        // Taken before the wait below, so that what the app does while catching up stays out of
        // the figures.
        const result = { commands, megabytes: bytes / 1e6 };
        const { getSessionPathKey } = storage.getState();
        const shown = () => storage.getState().pathGitStatus[getSessionPathKey(sessionId)!]?.linesAdded;
        // Checks that the few requests did not cost correctness. The app has to show 200 + 590 =
        // 790 added lines within 40 further seconds, or the measurement fails.
        for (let waited = 0; shown() !== CHANGED_FILES + lines; waited++) {
            if (waited === LAST_LOOK_SECONDS) throw new Error(`${shown()} new lines show`);
            await second();
        }
        return result;
    };
    try {
        // What arrives over the network joins the same sum as the shell answers.
        return await onPhone({ onArrival: (length) => (bytes += length), bash }, watch);
    } finally {
        // Runs after a failure as well, so that the scratch area is closed in either case.
        area.close();
    }
});

export const measurements: Measurement[] = [
    {
        name: 'one agent at work, with the home open',
        limit: 10,
        unit: 'calls/min',
        // Whichever of the two figures is asked for first plays the run, and the other reads its
        // stored result.
        measure: async () => (await countTraffic()).atHome,
    },
    {
        name: 'one agent at work, with the app kept alive in the background',
        limit: 0,
        unit: 'calls/min',
        measure: async () => (await countTraffic()).inBackground,
    },
    {
        name: 'ten minutes in the session of a writing agent, in a repository with 50,000 new files: git is asked',
        limit: 200,
        unit: 'times',
        // Shares its ten minutes with the next figure, so the requests and the megabytes describe
        // the same run.
        measure: async () => (await watchAgent()).commands,
    },
    {
        name: 'and what comes meanwhile',
        limit: 5,
        unit: 'MB',
        measure: async () => (await watchAgent()).megabytes,
    },
];
