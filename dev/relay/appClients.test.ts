/*
 * Runs the app's own relay clients and schemas against a real relay with two signed-in phones,
 * `ada` and `ben`. Direct calls on `account` play the computer's side, the client functions play
 * the app, and sockets collect the updates that result. The relay and both accounts are shared by
 * all tests here, so what one test stores stays for the next.
 */
import { randomBytes } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { fetchPushTokens, registerPushToken } from '@/sync/relay/push/apiPush';
import { createArtifact, deleteArtifact, fetchArtifact, fetchArtifacts } from '@/sync/relay/resources/apiArtifacts';
import { fetchFeed } from '@/sync/relay/resources/apiFeed';
import { getFriendsList, searchUsersByUsername, sendFriendRequest } from '@/sync/relay/resources/apiFriends';
import { downloadProjectAvatar, fetchProjects } from '@/sync/relay/resources/apiProjects';
import { setServerUrl } from '@/sync/relay/serverConfig';
import { ProfileSchema } from '@/sync/storage/profile';
import { CoreUpdateContainerSchema } from '@/wire/coreUpdates';
import { FeedEntrySchema } from '@/wire/feed';
import { RelationshipUpdatedEventSchema } from '@/wire/users';
import type { Relay } from './startRelay';
import { startRelay } from './startRelay';
import { seal, TestPhone } from './testPhone';

// The app silently ignores what it cannot read, so these tests read the relay with the app's own clients and schemas.
let relay: Relay;
let ada: TestPhone;
let ben: TestPhone;

beforeAll(async () => {
    relay = await startRelay();
    // The app's clients take the address from this global setting, not from an argument, so it
    // must be set before the first client call. `afterAll` resets it.
    setServerUrl(relay.url);
    [ada, ben] = await Promise.all([TestPhone.signIn(relay), TestPhone.signIn(relay)]);
    for (const [login, { account }] of Object.entries({ ada, ben })) {
        // The search by username and the friend's `username` rest on this GitHub login, so both
        // profiles need one before the tests start.
        account.profile.write({ github: { id: 1, login, name: login, avatar_url: '', bio: null } });
    }
});
afterAll(async () => {
    setServerUrl(null);
    await relay.close();
});

test('friends and feed', async () => {
    // Connected before the request is sent, so that the socket is there for both updates that the
    // request causes.
    const socket = await ben.connect();
    const [found] = await searchUsersByUsername(ada, 'ben');
    expect(await sendFriendRequest(ada, found!.id)).toMatchObject({ username: 'ben', status: 'requested' });
    // One request has two views: "requested" for the sender and "pending" for the receiver.
    expect(await getFriendsList(ben)).toMatchObject([{ username: 'ada', status: 'pending' }]);
    expect((await fetchFeed(ben, { limit: 100 })).items).toMatchObject([
        { counter: 1, body: { kind: 'friend_request' } },
    ]);

    // Waiting for `kinds` comes first, because the next line reads what has arrived in
    // `socket.updates`.
    expect(await socket.kinds()).toEqual(['relationship-updated', 'new-feed-post']);
    const [relation, post] = socket.updates.map(({ body }) => body);
    expect(RelationshipUpdatedEventSchema.parse(relation)).toMatchObject({ fromUser: { status: 'pending' } });
    // `parse` throws on a mismatch, so it needs no `expect` around it.
    FeedEntrySchema.parse(post);
    socket.socket.disconnect();
});

test('documents, projects, push tokens and the profile', async () => {
    await createArtifact(ada, { id: 'a', header: seal('h'), body: seal('b'), dataEncryptionKey: seal('k') });
    // The list is checked for the header; the body is checked on the single document below, where
    // its version starts at 1.
    expect(await fetchArtifacts(ada)).toMatchObject([{ id: 'a', header: seal('h') }]);
    expect(await fetchArtifact(ada, 'a')).toMatchObject({ body: seal('b'), bodyVersion: 1 });
    await deleteArtifact(ada, 'a');
    await expect(fetchArtifact(ada, 'a')).rejects.toThrow('Artifact not found');

    const picture = randomBytes(100);
    const project = { externalId: 'x', metadata: seal('m'), dataEncryptionKey: null };
    ada.account.projects.put({ ...project, id: 'p-1', avatar: { preview: seal('p'), picture } });
    ada.account.projects.put({ ...project, id: 'p-2' });
    // An id that has no project is left out of the answer and does not make the whole request
    // fail.
    expect((await fetchProjects(ada, ['p-1', 'p-2', 'gone'])).map(({ id }) => id)).toEqual(['p-1', 'p-2']);
    // Random bytes show up any text conversion on the way, since most such sequences are not valid
    // UTF-8.
    expect(picture.equals(await downloadProjectAvatar(ada, 'p-1'))).toBe(true);

    await registerPushToken(ada, 'expo[1]', 'expo');
    expect(await fetchPushTokens(ada)).toMatchObject([{ token: 'expo[1]', provider: 'expo' }]);
    ProfileSchema.parse((await ada.request('GET', '/v1/account/profile')).body);
});

test('updates of sessions, messages and computers', async () => {
    const { sessions, machines } = ada.account;
    const { id } = sessions.create({ metadata: seal('m'), dataEncryptionKey: null });
    machines.register({ id: 'm', metadata: seal('m'), dataEncryptionKey: null });
    // The session and the computer exist before the socket connects, so their creation is not
    // among the updates. The six writes below give exactly six. Two of them write null, which the
    // app's schema has to accept as well.
    const socket = await ada.connect();
    sessions.append(id, [{ content: seal('c') }]);
    sessions.writeMetadata(id, seal('m2'));
    sessions.writeAgentState(id, null);
    sessions.setAvatar(id, null);
    machines.writeMetadata('m', seal('m2'));
    machines.writeDaemonState('m', seal('d'));
    await socket.kinds();
    expect(socket.updates).toHaveLength(6);
    for (const update of socket.updates) {
        CoreUpdateContainerSchema.parse(update);
    }
    socket.socket.disconnect();
});
