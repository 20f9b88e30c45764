/*
 * Plays whole turns between a phone and a simulated computer and checks them as the phone sees
 * them, through the session's state, metadata and transcript. One phone, started before the first
 * test and closed after the last, serves them all, so a command that one test plays acts on the
 * computer that later tests use. A turn runs on after its message is sent. The helpers therefore
 * ask again until the wanted state is there, and a throw inside them means "not yet".
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { AppPhone, eventually } from './appPhone';

let phone: AppPhone;
beforeAll(async () => {
    phone = await AppPhone.start();
});
afterAll(() => phone.close());

/**
 * Gives the first open request. It throws while there is none, which makes `eventually` look
 * again, so a turn that never asks fails here and not at a later check.
 */
async function openRequest(sessionId: string): Promise<string> {
    return eventually(async () => {
        const [id] = Object.keys((await phone.session(sessionId)).state.requests ?? {});
        if (!id) throw new Error('Nothing asked yet');
        return id;
    });
}

/**
 * Waits for the summary as well as the end of the turn, because the tests read metadata right
 * afterwards. The pattern takes the first "turn-end" in the transcript, so in a session with two
 * turns it reports the status of the first.
 */
async function ended(sessionId: string): Promise<string> {
    return eventually(async () => {
        const transcript = JSON.stringify(await phone.transcript(sessionId));
        const status = /"t":"turn-end","status":"(\w+)"/.exec(transcript)?.[1];
        if (!status || !(await phone.session(sessionId)).metadata?.summary) throw new Error('Still at work');
        return status;
    });
}

/** The kinds of those records, in order, that clients fold into a turn. */
async function steps(sessionId: string): Promise<string[]> {
    return (await phone.transcript(sessionId)).flatMap(({ role, content }) => {
        const text = JSON.stringify(content);
        if (role === 'user') return ['user'];
        const kinds = ['turn-start', 'turn-end', 'tool_use', 'tool_result', 'usage', 'thinking'];
        // The order of `kinds` decides, not the order in the text: a record that holds both
        // "tool_use" and "usage" counts as "tool_use". The quotes keep "tool_use_id" from
        // matching. A record with none of the kinds gives an empty list and drops out.
        return kinds.filter((kind) => text.includes(`"${kind}"`)).slice(0, 1);
    });
}

test('a message starts a turn that asks before it edits, and closes everything it opened', async () => {
    const { id } = await phone.local.computer.startSession();
    await phone.send(id, 'Add a note about tea');
    const request = await openRequest(id);
    // The turn stands still until this answer, since the agent awaits it.
    await phone.callSession(id, 'permission', { id: request, approved: true, mode: 'acceptEdits' });
    expect(await ended(id)).toBe('completed');

    const look = ['tool_use', 'tool_result'];
    const edit = look;
    expect(await steps(id)).toEqual(['user', 'turn-start', 'thinking', ...look, ...edit, ...look, 'usage', 'turn-end']);
    const { state, entry } = await phone.session(id);
    // Answering moves the entry from `requests` to `completedRequests` in one update, and what
    // remains is an empty object.
    expect(state.requests).toEqual({});
    expect(state.completedRequests?.[request]).toMatchObject({ status: 'approved', mode: 'acceptEdits' });
    expect(entry.active).toBe(true);

    // The edit is real, and the mode of the answer holds for the next turn.
    const notes = await phone.callSession(id, 'readFile', { path: 'NOTES.md' });
    expect(Buffer.from(String(notes.content), 'base64').toString()).toContain('note about tea');
    await phone.send(id, 'And one about cake');
    // Nobody answers a request in this second turn. If the mode had been forgotten, the turn would
    // wait for an answer and the count would stay at 1.
    await eventually(async () => expect((await steps(id)).filter((step) => step === 'turn-end')).toHaveLength(2));
});

test('stopping a turn cancels what it asked and ends what it ran', async () => {
    const { id } = await phone.local.computer.startSession();
    await phone.send(id, 'Add a note about rain');
    const request = await openRequest(id);
    await phone.callSession(id, 'abort', { reason: 'Stopped' });
    expect(await ended(id)).toBe('cancelled');
    // A request ends as "canceled" and the turn as "cancelled". The two spellings belong to
    // different records and must both stay as they are.
    expect((await phone.session(id)).state.completedRequests?.[request]?.status).toBe('canceled');
    const calls = (await steps(id)).filter((step) => step === 'tool_use' || step === 'tool_result');
    // The second call was still waiting for permission, yet it has a result too: a stopped turn
    // leaves no call open.
    expect(calls).toEqual(['tool_use', 'tool_result', 'tool_use', 'tool_result']);
    // An answer after the end of the turn changes nothing.
    await phone.callSession(id, 'permission', { id: request, approved: true });
    // The request has already left `requests`, so the late answer finds nothing to complete and
    // the stored outcome stays.
    expect((await phone.session(id)).state.completedRequests?.[request]?.status).toBe('canceled');
});

test('Kez confirms a message by its id and keeps the modes that came with it', async () => {
    await phone.local.command('machine kez');
    const { id } = await phone.local.computer.startSession({ harness: 'kez' });
    const modes = { permissionMode: 'read-only', model: 'm-small', modelProviderId: 'acme', effort: 'high' };
    await phone.send(id, 'Look around', { ...modes, serviceTier: 'fast', expectsAcceptance: true });
    await ended(id);
    // The session is new, so its first stored message is the one that the phone just sent.
    const message = phone.local.computer.account.sessions.messages(id)[0]!;
    expect(JSON.stringify(await phone.transcript(id))).toContain(`"ref":"${message.id}"`);
    // The names change on the way: `model` becomes `modelId` and `modelProviderId` becomes
    // `providerId`. `toEqual` also makes sure that `expectsAcceptance`, which is no mode, is not
    // kept.
    expect((await phone.session(id)).metadata?.lastMode).toEqual({
        providerId: 'acme',
        modelId: 'm-small',
        effort: 'high',
        serviceTier: 'fast',
        permissionMode: 'read-only',
    });
});

test('a question with choices goes out as a form and comes back as its answer', async () => {
    await phone.local.command('use claude');
    await phone.local.command('question form');
    const { id } = await phone.local.computer.session();
    // Read without waiting, so the question has to be stored by the time the command returns.
    const [question] = Object.keys((await phone.session(id)).state.communications ?? {});
    const answers = { db: { options: ['SQLite'] } };
    await phone.callSession(id, 'communication', { id: question, kind: 'form', status: 'answered', answers });
    // Returns the very state that passed the check. The answered form is already in it, because
    // both changes are made in one update.
    const state = await eventually(async () => {
        const { state } = await phone.session(id);
        expect(state.communications).toEqual({});
        return state;
    });
    expect(state.completedCommunications?.[question!]).toMatchObject({ status: 'answered', answers });
    // The agent goes on only once the answer has reached the turn that awaits it, so its thanks
    // show that the turn was resumed.
    await eventually(async () => expect(JSON.stringify(await phone.transcript(id))).toContain('Thank you'));
});

test('the computer writes metadata without undoing what a phone wrote meanwhile', async () => {
    const { id, record } = await phone.local.computer.startSession();
    const { sessions } = phone.local.computer.account;
    // Sealed beforehand, so that the callback below can write it without awaiting anything.
    const phoneWrite = await record.seal.seal({ ...(await record.metadata()), permissionMode: 'plan' });
    await record.updateMetadata((metadata) => {
        metadata.gitBranch = 'first';
        // The callback runs again after the conflict, now on the phone's metadata, and stops here.
        // Without this line each attempt would write for the phone again and cause the next
        // conflict. The branch is set above it so that the second run sets it too.
        if (metadata.permissionMode === 'plan') return;
        // The phone writes after the computer has read the record, but before the computer writes it.
        const { metadataVersion } = sessions.get(id)!;
        sessions.writeMetadata(id, phoneWrite, metadataVersion);
    });
    expect((await phone.session(id)).metadata).toMatchObject({ permissionMode: 'plan', gitBranch: 'first' });
});

test('a forced conflict comes with a record that has truly changed', async () => {
    const { id } = await phone.local.computer.startSession();
    const { entry } = await phone.session(id);
    await phone.local.command('fault conflict update-metadata 1');
    const first = await phone.writeMetadata(id, { permissionMode: 'plan' }, entry.metadataVersion);
    // Exactly one other write came first: if the phone knew version 3, the answer names 4, and the
    // second attempt below builds on 4.
    expect(first).toMatchObject({ result: 'version-mismatch', version: entry.metadataVersion + 1 });
    expect((await phone.session(id)).metadata?.gitBranch).toMatch(/^branch-/);
    expect(await phone.writeMetadata(id, { permissionMode: 'plan' }, first.version!)).toEqual({ result: 'success' });
    // The agent works in the mode that the phone wrote.
    await eventually(async () => expect((await phone.local.computer.session()).mode).toBe('plan'));
});
