/*
 * Checks which modes a new session ends up with when its computer, another device and the person
 * here may each have set some. The first two tests put a session into the store and call
 * `setFirstModes` directly. The last two go through `forkAndSpawn`, or `withModesOf` followed by
 * `takeUp`, where the source's modes change while work is under way. Fake timers and a hand-held
 * `listed` decide when the wait for the new session ends.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { AgentModes } from '../records';
import { apiSocket } from '../relay/socket/apiSocket';
import { storage } from '../storage/storage';
import { sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { sessionSetAgentModes } from './agentModes';
import { forkAndSpawn, takeUp, withModesOf } from './conversations';
import { setFirstModes } from './firstModes';
import { holdSessions, playAccount } from './testing/playedRelay';

/** Ends the wait for the new session to be listed, which may take long on a slow connection. */
let listed: () => void;

beforeEach(async () => {
    vi.useFakeTimers();
    await playAccount({
        ensureSessionReady: () =>
            new Promise((resolve) => {
                listed = resolve;
            }),
    });
    storage.setState({ socketStatus: 'disconnected' });
});

const YOLO = { permissionMode: 'bypassPermissions', modelMode: 'opus', effortLevel: 'high' };
const hear = (id: string, modes: AgentModes, metadataVersion = 1) =>
    storage.getState().applySessions([sampleSession({ id, metadata: sampleMetadata(modes), metadataVersion })]);
const modesOf = (id: string) => {
    const { permissionMode, modelMode, effortLevel } = storage.getState().sessions[id]!;
    return { permissionMode, modelMode, effortLevel };
};

// The columns are the modes in the record, those chosen here afterwards, and the result. With
// `YOLO` as the only modes asked for, a record that says `plan` differs from `bypassPermissions`,
// so it counts as chosen and stays.
it.each([
    ['a record without modes', {}, {}, YOLO],
    ['a record with what was asked for', YOLO, {}, YOLO],
    ['a mode from another device', { ...YOLO, permissionMode: 'plan' }, {}, { ...YOLO, permissionMode: 'plan' }],
    [
        'the usual mode from another device',
        { ...YOLO, permissionMode: 'auto' },
        {},
        { ...YOLO, permissionMode: 'auto' },
    ],
    ['a mode that was chosen here', {}, { permissionMode: 'plan' }, { ...YOLO, permissionMode: 'plan' }],
    ['an effort that was chosen here', {}, { effortLevel: 'low' }, { ...YOLO, effortLevel: 'low' }],
])('what was chosen by then stays, each kind for itself: %s', (_, record, chosen, expected) => {
    holdSessions();
    hear('new', record);
    if (Object.keys(chosen).length > 0) sessionSetAgentModes('new', chosen);
    setFirstModes('new', YOLO, [YOLO]);
    expect(modesOf('new')).toEqual(expected);
});

// `[{}]` means that no mode was asked for, so there is nothing to compare the record with. Only a
// reading mode then counts as chosen: `plan` stays, while `acceptEdits` gives way to `default`.
it.each([
    ['acceptEdits', 'default'],
    ['plan', 'plan'],
])('an agent that was left to its own settings and names the mode "%s" works in "%s"', (named, expected) => {
    holdSessions();
    hear('new', { permissionMode: named });
    setFirstModes('new', { permissionMode: 'default' }, [{}]);
    expect(modesOf('new').permissionMode).toBe(expected);
});

it('a copy that is listed late takes over what its source had when it was left, and then keeps what is chosen', async () => {
    holdSessions(sampleSession(YOLO));
    vi.spyOn(apiSocket, 'machineRPC')
        .mockResolvedValueOnce({ type: 'success', newClaudeSessionId: 'c2' })
        .mockImplementationOnce(async () => {
            // The new session was already asked for with effort `high`, so the source's `low` can
            // reach the copy only through `takeUp`.
            sessionSetAgentModes('s1', { effortLevel: 'low' });
            return { type: 'success', sessionId: 'copy' };
        });
    const copying = forkAndSpawn({
        kind: 'claude',
        claudeSessionId: 'c1',
        sessionId: 's1',
        machineId: 'm1',
        directory: '/a',
    });
    // Long enough for `takeUp` to stop waiting, although `listed` has not been called. The
    // source's modes are fixed at that point.
    await vi.advanceTimersByTimeAsync(4_000);
    expect(await copying).toEqual({ type: 'success', sessionId: 'copy' });

    // Comes after the wait, so the copy must not get `acceptEdits`.
    sessionSetAgentModes('s1', { permissionMode: 'acceptEdits' });
    hear('copy', YOLO);
    expect(modesOf('copy')).toEqual({ ...YOLO, effortLevel: 'low' });
    sessionSetAgentModes('copy', { permissionMode: 'plan' });
    listed();
    await vi.advanceTimersByTimeAsync(1);
    expect(modesOf('copy')).toEqual({ ...YOLO, effortLevel: 'low', permissionMode: 'plan' });
});

it('a session that goes on under a new id works in the last choice, whichever earlier one its computer has copied', async () => {
    holdSessions(sampleSession(YOLO));
    const { modes } = await withModesOf('s1', async () => {
        for (const permissionMode of ['acceptEdits', 'plan']) sessionSetAgentModes('s1', { permissionMode });
    });
    // The record holds the earlier of the two choices. `modes` contains it, so it counts as copied
    // by the computer and `plan` replaces it.
    hear('new', { ...YOLO, permissionMode: 'acceptEdits' });
    await takeUp('s1', 'new', modes);
    expect(modesOf('new')).toEqual({ ...YOLO, permissionMode: 'plan' });
});
