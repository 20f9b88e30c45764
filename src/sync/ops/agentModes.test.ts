import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Encryption } from '@/encryption/encryption';
import { apiSocket } from '../relay/socket/apiSocket';
import { isAgentModePushPending } from '../storage/pushPending';
import { storage } from '../storage/storage';
import { sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { sessionSetAgentModes, sessionUpdateAgentModesMetadata } from './agentModes';
import { holdSessions, PlayedMetadata, playAccount } from './testing/playedRelay';

let encryption: Encryption;
let relay: PlayedMetadata;
let complaint: ReturnType<typeof vi.spyOn>;

beforeEach(async () => {
    encryption = await playAccount();
    const metadata = sampleMetadata({ permissionMode: 'default', modelMode: 'opus' });
    holdSessions(sampleSession({ metadata, permissionMode: 'default', modelMode: 'sonnet' }));
    relay = new PlayedMetadata(encryption, metadata);
    complaint = vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

const held = () => storage.getState().sessions.s1;
const settled = () => vi.waitFor(() => expect(isAgentModePushPending('s1', 'permissionMode')).toBe(false));

it('shows a choice at once, protects it while it travels, and writes only what is new', async () => {
    sessionSetAgentModes('s1', { permissionMode: 'default', effortLevel: null });
    expect(apiSocket.emitWithAck).not.toHaveBeenCalled();

    sessionSetAgentModes('s1', { permissionMode: 'plan', modelMode: 'opus' });
    expect(held()).toMatchObject({ permissionMode: 'plan', modelMode: 'opus' });
    expect(isAgentModePushPending('s1', 'permissionMode')).toBe(true);
    expect(isAgentModePushPending('s1', 'effortLevel')).toBe(false);
    await settled();
    expect(relay.value).toMatchObject({ permissionMode: 'plan', modelMode: 'opus', host: 'desk' });

    // The store still holds the old metadata: a value that only the session itself holds is written again.
    sessionSetAgentModes('s1', { permissionMode: 'plan' });
    await settled();
    expect(relay.writes).toHaveLength(2);
});

it('lays its change over what somebody else wrote meanwhile', async () => {
    relay.change({ host: 'renamed', modelMode: 'haiku' });
    sessionSetAgentModes('s1', { permissionMode: 'plan' });
    await settled();
    expect(relay.writes).toEqual([sampleMetadata({ host: 'renamed', modelMode: 'haiku', permissionMode: 'plan' })]);
});

it('lays its change over what has been told already and is not in the store yet', async () => {
    const cipher = encryption.getSessionEncryption('s1')!;
    for (const name of ['a', 'b', 'c', 'd', 'e']) {
        relay.change({ host: name });
        cipher.readMetadata(relay.version, relay.value);
    }
    sessionSetAgentModes('s1', { permissionMode: 'plan' });
    await settled();
    expect([relay.writes, relay.value]).toMatchObject([{ length: 1 }, { host: 'e', permissionMode: 'plan' }]);
    expect(complaint).not.toHaveBeenCalled();
});

it('an older choice never follows a newer one', async () => {
    relay.beforeWrite = (attempt) => {
        if (attempt !== 1) return;
        relay.change({ host: 'renamed' });
        sessionSetAgentModes('s1', { permissionMode: 'acceptEdits' });
    };
    sessionSetAgentModes('s1', { permissionMode: 'plan' });
    await settled();
    expect(relay.writes.map(({ permissionMode }) => permissionMode)).toEqual(['acceptEdits']);
});

it.each([
    {
        case: 'conflicts',
        play: () => {
            relay.beforeWrite = () => relay.change({});
        },
        failure: 'Failed to update session metadata after 3 retries due to version conflicts',
    },
    {
        case: 'a refusal',
        play: () => vi.mocked(apiSocket.emitWithAck).mockResolvedValue({ result: 'forbidden' }),
        failure: 'Failed to update session metadata',
    },
    {
        case: 'rubbish',
        play: () => vi.mocked(apiSocket.emitWithAck).mockResolvedValue(null),
        failure: 'Failed to update session metadata',
    },
    {
        case: 'a record that does not open',
        play: () =>
            vi
                .mocked(apiSocket.emitWithAck)
                .mockResolvedValue({ result: 'version-mismatch', version: 2, metadata: 'x' }),
        failure: 'Failed to decrypt latest session metadata',
    },
    {
        case: 'a session without keys',
        play: () => encryption.removeSessionEncryption('s1'),
        failure: 'Session s1 is not ready for metadata updates',
    },
])('$case: the choice stays here, and the failure is logged', async ({ play, failure }) => {
    play();
    sessionSetAgentModes('s1', { permissionMode: 'plan' });
    await settled();
    expect(held()?.permissionMode).toBe('plan');
    expect(complaint).toHaveBeenCalledWith('Failed to sync agent modes for session s1', new Error(failure));
});

it('a line that breaks before the answer does not lose the choice', async () => {
    vi.mocked(apiSocket.emitWithAck).mockRejectedValueOnce(new Error('socket has been disconnected'));
    await sessionUpdateAgentModesMetadata('s1', { permissionMode: 'plan' });
    expect(relay.value.permissionMode).toBe('plan');
});
