/*
 * Drives the app's sync engine through ten steps against a relay and a computer in this process,
 * and tells one line for each. The steps run in a fixed order and share the app's one storage:
 * signing in gives the account, pairing gives the machine, and the session started there serves
 * the later steps that talk, provoke a conflict or break the connection. A step acts, polls with
 * `until` for the effect, and throws when something does not hold. A second phone on the same
 * account takes part in the settings step.
 */
import { approveTerminal } from '@/auth/authApprove';
import { authGetToken } from '@/auth/authGetToken';
import { TERMINAL_PAIRING_URL_PREFIX } from '@/constants/pairingLinks';
import { decodeBase64, encodeBase64 } from '@/encryption/base64';
import { random } from '@/platform/random';
import { sodium } from '@/platform/sodium';
import { sessionSetAgentModes } from '@/sync/ops/agentModes';
import { sessionAllow } from '@/sync/ops/sessionCalls';
import { sessionBash } from '@/sync/ops/sessionFiles';
import { machineSpawnNewSession } from '@/sync/ops/spawnSession';
import { getServerUrl, setServerUrl } from '@/sync/relay/serverConfig';
import { storage } from '@/sync/storage/storage';
import { sync, syncCreate } from '@/sync/sync';
import type { RelayAccount } from '../relay/relayTypes';
import { type Local, startLocal } from '../startLocal';
import { createSecondPhone } from './secondPhone';

const PICTURE =
    'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
const LONG = 5_000;

const phone = globalThis as unknown as { ombrixTest: { setAppState(state: 'active' | 'background'): void } };

/** Fails when it does not come true in time. */
async function until<Value>(
    what: string,
    find: () => Value | undefined | null | false | Promise<Value | undefined | null | false>,
    seconds = 20,
): Promise<Value> {
    // Anything falsy counts as not yet, also 0 and an empty text. With 20 ms between attempts, the
    // default of 20 seconds allows at most about 1,000 of them. The deadline is checked only
    // between attempts, so a `find` that never resolves is not cut off.
    for (const end = Date.now() + seconds * 1_000; Date.now() < end; ) {
        const value = await find();
        if (value) return value;
        await new Promise((resolve) => setTimeout(resolve, 20));
    }
    throw new Error(`Waited in vain: ${what}`);
}

const state = () => storage.getState();
/**
 * Reads the store afresh at each call, newest message first, and gives an empty list while the
 * session has no transcript yet.
 */
const messagesOf = (sessionId: string) => state().sessionMessages[sessionId]?.messages ?? [];
const textsOf = (sessionId: string) =>
    messagesOf(sessionId).flatMap((message) => ('text' in message && message.text ? message.text : []));
const count = <Item>(items: readonly Item[], item: Item) => items.filter((each) => each === item).length;

/**
 * The app without its screens: signs in, follows sessions and a computer, talks to agents, and comes through trouble.
 * Everything runs on this machine. Tells what it has done, and fails where something does not hold.
 */
export async function runTour(tell: (line: string) => void): Promise<void> {
    const server = getServerUrl();
    // Without a test account the computer belongs to nobody yet, so `pairComputer` has something
    // to pair.
    const local = await startLocal({ tempo: 0, seed: 1 });
    setServerUrl(local.relay.url);
    const other = createSecondPhone();
    try {
        const account = await signIn(local, other, tell);
        const machineId = await pairComputer(local, tell);
        const sessionId = await openSession(local, machineId, tell);
        await readLongSession(local, tell);
        await talk(sessionId, tell);
        await allowTool(local, tell);
        await changeOnTwoPhones(other, tell);
        await winConflict(local, account, sessionId, tell);
        await surviveLostConnection(local, account, sessionId, tell);
        await goAwayWhileSending(local, account, sessionId, tell);
    } finally {
        // Both phones close before the relay does, so that its end does not look to them like a
        // lost connection.
        other.sync.close();
        sync.close();
        await local.close();
        setServerUrl(server);
    }
}

type Tell = (line: string) => void;
type Other = ReturnType<typeof createSecondPhone>;

async function signIn(local: Local, other: Other, tell: Tell): Promise<RelayAccount> {
    // Libsodium loads asynchronously and cannot be used before this.
    await sodium.ready;
    const secret = random.bytes(32);
    const token = await authGetToken(secret);
    if (!token) throw new Error('The relay gave no token');
    const credentials = { token, secret: encodeBase64(secret, 'base64url') };
    await syncCreate(credentials);
    await other.sync.create(credentials);
    // This is the relay's own record of the account. Later steps compare with it what the app
    // believes, for example the version of the metadata and the number of copies of a message.
    const account = local.relay.accounts.byToken(token)!;
    if (state().profile.id !== account.id) throw new Error('The profile is somebody else’s');
    tell(`Created account ${account.id}, on two phones`);
    return account;
}

async function pairComputer(local: Local, tell: Tell): Promise<string> {
    const link = await local.pairingLink();
    const publicKey = decodeBase64(link.slice(TERMINAL_PAIRING_URL_PREFIX.length));
    await approveTerminal(sync.getCredentials()!, sync.encryption.contentDataKey, publicKey);
    sync.refetchMachinesAfterPairing();
    // A machine whose metadata has not arrived yet is passed over, since the report needs its
    // host.
    const machine = await until('the paired computer', () =>
        Object.values(state().machines).find(({ metadata }) => metadata),
    );
    tell(`Paired the computer ${machine.metadata?.host}`);
    return machine.id;
}

async function openSession(local: Local, machineId: string, tell: Tell): Promise<string> {
    const directory = `${local.computer.scratch.home}/app`;
    const started = await machineSpawnNewSession({ machineId, agent: 'claude', directory });
    if (started.type !== 'success') throw new Error(`No session: ${JSON.stringify(started)}`);
    const { sessionId } = started;
    await sync.ensureSessionReady(sessionId);
    state().setCurrentViewingSession(sessionId);
    sync.onSessionVisible(sessionId);
    await until('its transcript', () => state().sessionMessages[sessionId]?.isLoaded);
    const { stdout, success } = await sessionBash(sessionId, { command: 'git status', cwd: directory, timeout: 5_000 });
    if (!success || !stdout.includes('On branch main')) throw new Error(`git status said: ${stdout}`);
    tell(`Started a session in ${directory}; git status there says "${stdout.split('\n', 1)[0]}"`);
    return sessionId;
}

/** Calls and their results lie on different pages, which come newest first. */
async function readLongSession(local: Local, tell: Tell): Promise<void> {
    await local.command(`history ${LONG}`);
    const title = `${LONG} messages`;
    const find = () => Object.values(state().sessions).find(({ metadata }) => metadata?.summary?.text === title);
    const { id } = await until('the long session', find);
    const startedAt = Date.now();
    sync.onSessionVisible(id);
    await until('its newest page', () => state().sessionMessages[id]?.isLoaded);
    const firstAfter = Date.now() - startedAt;
    // `loadOlderMessages` gives false when it loaded nothing; the pause then leaves the engine
    // time instead of spinning. This loop has no deadline of its own.
    while (state().sessionMessages[id]?.hasMoreOlder) {
        // False while the engine itself is loading a page.
        if (!(await sync.loadOlderMessages(id))) await new Promise((resolve) => setTimeout(resolve, 20));
    }
    const messages = messagesOf(id);
    const calls = messages.filter((message) => message.kind === 'tool-call');
    // The newest one has only begun.
    const unfinished = calls.filter((call) => call.tool.state === 'running' && call !== messages[0]);
    if (unfinished.length > 0) throw new Error(`${unfinished.length} calls never found their results`);
    const times = messages.map(({ createdAt }) => createdAt);
    // From newest to oldest no time may rise: 30, 20, 20 passes, but 30, 20, 25 fails at 25. The
    // first has no neighbor before it and is compared with itself.
    if (times.some((time, index) => time > (times[index - 1] ?? time)))
        throw new Error('The messages are out of order');
    tell(
        `Opened a session of ${LONG} records after ${firstAfter} ms and read all of it in ${Date.now() - startedAt} ms: ` +
            `${messages.length} messages, ${calls.length} of them tool calls, each with its result`,
    );
}

async function talk(sessionId: string, tell: Tell): Promise<void> {
    const before = messagesOf(sessionId).length;
    const picture = { uri: PICTURE, name: 'dot.png', size: 70, width: 1, height: 1, mimeType: 'image/png' };
    if (!(await sync.sendMessage(sessionId, 'What is this?', { attachments: [picture] }))) throw new Error('Not sent');
    await until('the picture in the transcript', () =>
        messagesOf(sessionId).some(
            (message) => message.kind === 'tool-call' && JSON.stringify(message.tool.input).includes('dot.png'),
        ),
    );
    await until('an answer', () => messagesOf(sessionId).some(({ kind }) => kind === 'agent-text'));
    // The turn may stop at a request for permission and would then not end without this.
    await allowAll(sessionId);
    if (count(textsOf(sessionId), 'What is this?') !== 1) throw new Error('The message does not show once');
    // The question and its picture are two messages, hence the 2: from 0 before to 9 now, 7 came
    // back.
    tell(`Sent a question with a picture, and got ${messagesOf(sessionId).length - before - 2} messages back`);
}

const requestsOf = (sessionId: string) => Object.keys(state().sessions[sessionId]?.agentState?.requests ?? {});

/** Lets the agent do what it asks for until its turn ends. */
async function allowAll(sessionId: string): Promise<void> {
    // A request may stay in the state for several polls until its approval has come back. The set
    // keeps it from being allowed again every 20 ms.
    const allowed = new Set<string>();
    await until('the end of the turn', () => {
        for (const id of requestsOf(sessionId)) {
            if (!allowed.has(id)) void sessionAllow(sessionId, id);
            allowed.add(id);
        }
        // Strictly false: for a session that the store lacks the value is undefined, which must
        // not pass for a finished turn.
        return state().sessions[sessionId]?.thinking === false;
    });
}

async function allowTool(local: Local, tell: Tell): Promise<void> {
    const line = await local.command('permission bash');
    // The command answers with a line that contains the session's id. The pattern takes the first
    // run of at least 20 letters, digits, underscores or hyphens.
    const sessionId = /[\w-]{20,}/.exec(line)![0];
    const requestId = await until('the request', () => requestsOf(sessionId)[0]);
    await sessionAllow(sessionId, requestId);
    // The decision is looked up under the same id, which must have moved from the open requests to
    // the completed ones.
    const decided = () => state().sessions[sessionId]?.agentState?.completedRequests?.[requestId];
    const { tool, status } = await until('the decision', decided);
    if (status !== 'approved' || requestsOf(sessionId).length > 0) throw new Error('The request is still open');
    tell(`Allowed an agent to use ${tool}`);
}

async function changeOnTwoPhones(other: Other, tell: Tell): Promise<void> {
    // Neither call waits for the other, so each phone may write without knowing the other's
    // change. A write of whole settings would then lose one of them.
    sync.applySettings({ diffStyle: 'split' });
    other.sync.applySettings({ expandTodos: false });
    for (const { getState } of [storage, other.storage]) {
        await until('both changes on both phones', () => {
            const { diffStyle, expandTodos } = getState().settings;
            return diffStyle === 'split' && !expandTodos;
        });
    }
    tell('Changed a setting on each of two phones at once: both have both');
}

async function winConflict(local: Local, account: RelayAccount, sessionId: string, tell: Tell): Promise<void> {
    // Taken before the fault is set. If it is 4, the other write makes 5 and ours 6; ending at 5
    // would mean that nobody came in between.
    const { metadataVersion } = account.sessions.get(sessionId)!;
    local.relay.faults.set({ kind: 'conflict', at: 'update-metadata', times: 1 });
    sessionSetAgentModes(sessionId, { permissionMode: 'plan' });
    const session = await until('the written mode', () => {
        const held = state().sessions[sessionId];
        return held?.metadata?.permissionMode === 'plan' && held;
    });
    // Somebody else's write, then ours over it.
    if (session.metadataVersion < metadataVersion + 2) throw new Error('There was no conflict');
    tell('Changed the mode of the session although somebody else wrote first');
}

async function surviveLostConnection(local: Local, account: RelayAccount, sessionId: string, tell: Tell) {
    local.relay.faults.set({ kind: 'connection', at: account.id, action: 'dropWithoutRecovery' });
    // Without this wait, the wait for the connection below could pass at once on the old one.
    await until('the loss', () => state().socketStatus !== 'connected');
    const session = local.computer.sessions.get(sessionId)!;
    await session.tell({ type: 'message', message: 'Said in the dark' });
    await until('the connection', () => state().socketStatus === 'connected');
    await until('what was said meanwhile', () =>
        messagesOf(sessionId).some(({ kind, ...rest }) => JSON.stringify(rest).includes('Said in the dark')),
    );
    tell('Lost the connection, and heard afterwards what was said meanwhile');
}

async function goAwayWhileSending(local: Local, account: RelayAccount, sessionId: string, tell: Tell) {
    // No `times` is given, so the fault stays until `off` is called.
    const off = local.relay.faults.set({ kind: 'status', at: 'POST /v3/sessions/{id}/messages', status: 503 });
    await sync.sendMessage(sessionId, 'On my way');
    phone.ombrixTest.setAppState('background');
    await new Promise((resolve) => setTimeout(resolve, 1_500));
    // The relay recovers before the app returns, so what is sent on return can arrive.
    off();
    phone.ombrixTest.setAppState('active');
    // The relay holds the records encrypted, so the app's keys for the session open them. The
    // result is a count, and `until` takes 0 as not yet.
    const arrived = async () => {
        const keys = sync.encryption.getSessionEncryption(sessionId)!;
        const records = await keys.decryptMessages(account.sessions.messages(sessionId));
        const contents = records.map((record) => record?.content as { role: string; content: { text?: string } });
        return contents.filter(({ role, content }) => role === 'user' && content.text === 'On my way').length;
    };
    await until('the message at the relay', arrived);
    await allowAll(sessionId);
    // Counted again after the turn, because a repeated attempt might deliver a second copy after
    // the first was found.
    if ((await arrived()) !== 1 || count(textsOf(sessionId), 'On my way') !== 1) throw new Error('Not sent once');
    tell('Left the app with a message unsent, came back, and it was sent once');
}
