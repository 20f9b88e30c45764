/*
 * Drives the app's own sync code against a relay and reports each step that worked. `play` makes
 * something happen on the computer's side, and `until` waits for its effect to show in the app's
 * storage. The steps build on each other: the session can be opened only after the computer is
 * paired, and the later calls and writes all use that session.
 */
import { account } from '@/auth/account';
import { approveTerminal } from '@/auth/authApprove';
import { authGetToken } from '@/auth/authGetToken';
import { TERMINAL_PAIRING_URL_PREFIX } from '@/constants/pairingLinks';
import { decodeBase64, encodeBase64 } from '@/encryption/base64';
import { random } from '@/platform/random';
import { sodium } from '@/platform/sodium';
import { sessionSetAgentModes } from '@/sync/ops/agentModes';
import { sessionBash } from '@/sync/ops/sessionFiles';
import { setServerUrl } from '@/sync/relay/serverConfig';
import { storage } from '@/sync/storage/storage';
import type { StorageState } from '@/sync/storage/storageState';
import { sync } from '@/sync/sync';

/**
 * The limit for each single wait, not for the whole run.
 */
const PATIENCE_MS = 20_000;

/**
 * The shortest way through all that lies below the screens: a new account, a computer, a session, an encrypted call, a
 * write that somebody else was ahead of, and a lost line. It runs in Node and in a browser alike, so it plays the
 * computer over the relay's prompt. Fails at the first step that does not work.
 */
export async function takeFirstSteps(relay: string, tell: (line: string) => void): Promise<void> {
    await sodium.ready;
    setServerUrl(relay);
    const secret = random.bytes(32);
    const credentials = { token: (await authGetToken(secret)) ?? '', secret: encodeBase64(secret, 'base64url') };
    await account.login(credentials);
    await until('the connection', (state) => state.socketStatus === 'connected');
    tell(`Signed in to a new account, ${sync.serverID}`);

    // The pairing link is the last line of the output. What follows its prefix is the computer's
    // key in base64.
    const link = (await play(relay, 'pair')).split('\n').at(-1)!;
    const computerKey = decodeBase64(link.slice(TERMINAL_PAIRING_URL_PREFIX.length));
    await approveTerminal(credentials, sync.encryption.contentDataKey, computerKey);
    // A machine may be listed before its metadata can be read, so only one with metadata counts.
    const machine = await until('the computer', (state) => Object.values(state.machines).find((one) => one.metadata));
    tell(`Opened the record of the computer "${machine.metadata?.host}"`);

    // Leaves changes in the repository, so that `git status --short` has something to print.
    await play(relay, 'git dirty');
    const { id, metadata } = await until('the session', (state) =>
        Object.values(state.sessions).find((one) => one.metadata),
    );
    tell(`Opened the record of a session in ${metadata?.path}`);
    const status = async () => {
        const { success, stdout, stderr } = await sessionBash(id, {
            command: 'git status --short',
            cwd: metadata?.path,
        });
        // Empty output is a failure too, because the changes made above have to show.
        if (!success || !stdout) throw new Error(`git status failed: ${stderr}`);
        return stdout;
    };
    tell(`Its computer says to "git status --short":\n${await status()}`);

    await play(relay, 'fault conflict update-metadata 1');
    sessionSetAgentModes(id, { permissionMode: 'plan' });
    await until('the new mode', (state) => state.sessions[id]?.metadata?.permissionMode === 'plan');
    // The new mode alone does not prove that there was a conflict. An empty list of faults shows
    // that the one set above was used up by this write.
    if (!(await play(relay, 'fault list')).startsWith('No fault')) throw new Error('Nobody else wrote first');
    tell('Changed the session over a write that came first');

    // Starts to watch before the line is cut. Begun afterwards, the wait could miss a short break
    // and fail although all went well.
    const lost = until('the end of the connection', (state) => state.socketStatus === 'disconnected');
    await play(relay, 'fault connection * drop');
    await lost;
    await until('the new connection', (state) => state.socketStatus === 'connected');
    // The state "connected" is not enough: an encrypted call has to get through the new connection
    // as well.
    await status();
    tell('Lost the connection, found it again and called once more');
}

/** Types a line at the computer's prompt. */
async function play(relay: string, line: string): Promise<string> {
    const headers = { 'Content-Type': 'application/json' };
    const answer = await fetch(`${relay}/dev/command`, { method: 'POST', headers, body: JSON.stringify({ line }) });
    if (!answer.ok) throw new Error(`"${line}": ${await answer.text()}`);
    return ((await answer.json()) as { output: string }).output;
}

/**
 * Looks at once and again after each change of the storage. Undefined, false and any other falsy
 * value mean "not yet".
 */
function until<T>(what: string, read: (state: StorageState) => T | undefined | false): Promise<T> {
    return new Promise((resolve, reject) => {
        const look = () => {
            const found = read(storage.getState());
            if (!found) return;
            clearTimeout(timer);
            unsubscribe();
            resolve(found);
        };
        const unsubscribe = storage.subscribe(look);
        const timer = setTimeout(() => {
            unsubscribe();
            reject(new Error(`Waited in vain for ${what}`));
        }, PATIENCE_MS);
        // Must come last: if the first look succeeds, it already uses `timer` and `unsubscribe`,
        // which have to be set by then.
        look();
    });
}
