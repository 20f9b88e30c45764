/*
 * Checks which payloads from the relay the container schema and the ephemeral schema accept,
 * repair or reject. Each body is put into a valid container, so a rejection can only come from the
 * body itself.
 */
import { expect, it } from 'vitest';
import { ApiEphemeralUpdateSchema, ApiUpdateContainerSchema } from './apiTypes';

/**
 * A failed parse has no `data`, so a rejected update shows here as undefined.
 */
const update = (body: object) => ApiUpdateContainerSchema.safeParse({ id: 'u', seq: 1, createdAt: 2, body }).data?.body;

it('a picture that cannot be read does not cost the rest of the update', () => {
    const agentState = { version: 7, value: null };
    const broken = { avatar: { ref: '', preview: 'p', version: 1 }, avatarVersion: 1.5 };
    const read = update({ t: 'update-session', id: 's', agentState, projectId: null, ...broken, extra: 1 });
    expect(read).toMatchObject({ agentState, projectId: null });
    // An unreadable picture becomes undefined, which changes nothing. The null further down must
    // stay null, because null removes the picture.
    expect(read).toMatchObject({ avatar: undefined, avatarVersion: undefined });
    // Zod drops keys that a schema does not name, so an additional field does not make the update
    // fail.
    expect(read).not.toHaveProperty('extra');
    expect(update({ t: 'update-session', id: 's', avatar: null, avatarVersion: null })).toMatchObject({ avatar: null });
});

it.each([
    ['an unknown kind', { t: 'from-the-future' }],
    ['a computer without metadata', { t: 'new-machine', machineId: 'm', seq: 1 }],
    ['an unknown action', { t: 'relationship-updated', fromUserId: 'a', toUserId: 'b', action: 'blocked' }],
])('rejects %s', (_what, body) => {
    expect(update(body)).toBeUndefined();
});

it('a sign of life must tell whether the agent works', () => {
    const activity = { type: 'activity', id: 's', active: true, activeAt: 1 };
    expect(ApiEphemeralUpdateSchema.safeParse(activity).success).toBe(false);
    expect(ApiEphemeralUpdateSchema.safeParse({ ...activity, thinking: false }).success).toBe(true);
});
