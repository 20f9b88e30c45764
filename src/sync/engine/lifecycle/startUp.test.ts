/*
 * Starts engines against played relay answers and fake time, and checks what a start refuses,
 * keeps, fetches and waits for. Entries in `played.answers` set the replies before the start, and
 * `reconnect` then plays the connection. The third argument of `startUp` tells a fresh sign-in
 * from a later start with stored data. The chosen server and the stored push token lie outside the
 * engine, so they are set and read through their own functions.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { encodeBase64 } from '@/encryption/base64';
import { sendToRelay } from '../../relay/relayCall';
import { getFriendsList } from '../../relay/resources/apiFriends';
import { getChosenServerUrl, getServerUrl, setServerUrl } from '../../relay/serverConfig';
import { clearPersistence, loadRegisteredPushToken, saveRegisteredPushToken } from '../../storage/persistence';
import { settingsDefaults } from '../../storage/settings/settings';
import { PlayedEngine } from '../testing/playedEngine';
import { parseToken } from './accessToken';
import { startUp } from './startUp';

/**
 * `parseToken` decodes the middle part alone and wants the other two just not to be empty.
 * Encoding as UTF-8 lets the umlauts show that decoding works beyond ASCII.
 */
const token = (payload: string) => `e30.${encodeBase64(new TextEncoder().encode(payload), 'base64url')}.x`;

it('reads the account from the token', () => {
    expect(parseToken(token('{"sub":"ädä"}'))).toBe('ädä');
    const format = 'Invalid token format: expected "header.payload.signature" with non-empty parts';
    expect(() => parseToken('a.b')).toThrow(format);
    // There are three parts, so the count passes and the empty middle one is what fails.
    expect(() => parseToken('a..b')).toThrow(format);
    expect(() => parseToken(token('{"sub":1}'))).toThrow('Invalid token: missing or invalid sub claim');
    // `toThrow` looks for a substring, so the reason from `JSON.parse`, which differs between
    // JavaScript engines, is left open.
    expect(() => parseToken(token('{'))).toThrow('Invalid token: failed to decode payload - ');
});

let played: PlayedEngine;
beforeEach(() => {
    vi.useFakeTimers();
    played = new PlayedEngine();
});
afterEach(() => {
    played.close();
    // The chosen server outlives the engine and would otherwise reach the next test.
    setServerUrl(null);
    vi.useRealTimers();
});

it('starts once, also when that failed, and refuses a secret of the wrong length before anything is opened', async () => {
    const secret = encodeBase64(new Uint8Array(31), 'base64url');
    const attempt = startUp(played.engine, { ...played.credentials, secret }, false);
    await expect(attempt).rejects.toThrow('Invalid secret key length: 31, expected 32');
    const warn = vi.spyOn(console, 'warn');
    // These credentials are valid, yet the call only warns: the failed attempt already counted as
    // the start.
    await startUp(played.engine, played.credentials, false);
    expect(warn).toHaveBeenCalledWith('Sync already initialized: ignoring');
    expect([played.socketCalls, played.requests]).toEqual([[], []]);
});

it('a fresh account is there with its settings and its profile', async () => {
    // A promise's executor runs at once, so `answer` is the real resolver before the profile is
    // asked for.
    let answer = () => {};
    const held = new Promise<void>((resolve) => {
        answer = resolve;
    });
    const profile = { id: 'ada', timestamp: 1, firstName: 'Ada', lastName: null, avatar: null, github: null };
    played.answers['GET /v1/account/settings'] = () => ({ settings: null, settingsVersion: 0 });
    played.answers['GET /v1/account/profile'] = () => held.then(() => profile);
    const started = startUp(played.engine, played.credentials, true);
    await vi.advanceTimersByTimeAsync(100);
    expect(played.engine.account?.serverID).toBe('ada');
    expect(played.state.isDataReady).toBe(false);
    answer();
    await started;
    expect(played.state.profile.firstName).toBe('Ada');
    expect(played.state.settingsVersion).toBe(0);
});

it.each([
    ['signs in', true],
    ['starts again', false],
])('whoever %s on a phone with the files of another one: fresh is %s', async (_what, isFresh) => {
    // This test needs an engine that begins with an unsent `avatarStyle`, so it replaces the one
    // from `beforeEach`.
    played.close();
    played = new PlayedEngine({ avatarStyle: 'pixel' });
    // The copied files do not contain the API key, which is a secret.
    played.state.applySettings({ ...settingsDefaults, diffStyle: 'split', inferenceOpenAIKey: null }, 7);
    saveRegisteredPushToken('of the other phone');
    // The relay's version is 7, like the copy's, so the number alone shows no news. A later start
    // keeps `split` and the missing key, while a fresh one still takes the relay's values.
    played.answers['GET /v1/account/settings'] = async () => ({
        settings: await played.encryption.encryptRaw({ ...settingsDefaults, inferenceOpenAIKey: 'sk-1' }),
        settingsVersion: 7,
    });
    // The refused upload leaves the change in `changedSettings`, where the test can see it.
    played.answers['POST /v1/account/settings'] = () => new Response('', { status: 503 });
    played.answers['GET /v1/account/profile'] = () => ({ id: 'ada', timestamp: 1 });
    void startUp(played.engine, played.credentials, isFresh);
    await vi.advanceTimersByTimeAsync(200);
    const { inferenceOpenAIKey, diffStyle } = played.state.settings;
    expect([inferenceOpenAIKey, diffStyle]).toEqual(isFresh ? ['sk-1', 'unified'] : [null, 'split']);
    expect(played.engine.changedSettings).toEqual(isFresh ? {} : { avatarStyle: 'pixel' });
    expect(loadRegisteredPushToken()).toBe(isFresh ? null : 'of the other phone');
});

it('the first list makes the data ready, even an empty one', async () => {
    played.answers['GET /v1/sessions'] = () => ({ sessions: [] });
    await startUp(played.engine, played.credentials, false);
    played.reconnect();
    await vi.advanceTimersByTimeAsync(100);
    expect(played.state.isDataReady).toBe(true);
});

it.each([
    ['the connection comes', 300, 1],
    ['it has been waited for in vain, and again when it comes', 3_000, 2],
])('the long list of sessions is fetched when %s', async (_, connectedAfter, count) => {
    played.answers['GET /v1/sessions'] = () => ({ sessions: [] });
    const lists = () => played.asked.filter((request) => request === 'GET /v1/sessions').length;
    await startUp(played.engine, played.credentials, false);
    await vi.advanceTimersByTimeAsync(connectedAfter);
    // After 300 ms no list has been asked for (1 - 1 = 0). After 3,000 ms the wait of one second
    // is over, and one has (2 - 1 = 1).
    expect(lists()).toBe(count - 1);
    played.reconnect();
    await vi.advanceTimersByTimeAsync(5_000);
    expect(lists()).toBe(count);
});

it('that there is no computer is not claimed before their list has come, or is late', async () => {
    played.answers['GET /v1/sessions'] = () => ({ sessions: [] });
    // This promise never settles. The sessions do arrive, so the computers alone hold up
    // readiness, and the two checks put the limit between 2.9 and 3.1 s after the connection.
    played.answers['GET /v1/machines'] = () => new Promise(() => {});
    await startUp(played.engine, played.credentials, false);
    played.reconnect();
    await vi.advanceTimersByTimeAsync(2_900);
    expect(played.state.isDataReady).toBe(false);
    await vi.advanceTimersByTimeAsync(200);
    expect(played.state.isDataReady).toBe(true);
});

it('an account stays at the relay that issued its token, whichever server is saved meanwhile', async () => {
    const [issuer, stranger] = ['https://issuer.example', 'https://stranger.example'];
    const fetched = vi.spyOn(globalThis, 'fetch');
    setServerUrl(issuer);
    await startUp(played.engine, played.credentials, false);
    setServerUrl(stranger);
    // Leaving and returning makes the engine send requests after the other server was saved.
    played.setAppState('background');
    played.setAppState('active');
    await vi.advanceTimersByTimeAsync(5_000);
    expect([getServerUrl(), getChosenServerUrl()]).toEqual([issuer, stranger]);

    // After the wipe of a logout the saved server counts, and requests that had not left yet are not sent.
    clearPersistence();
    expect(getServerUrl()).toBe(stranger);
    await expect(sendToRelay(`${stranger}/v1/friends`, { account: played.credentials })).rejects.toThrow(
        'another relay',
    );
    // If this request left after the wipe, its origin would show in the set below. Its outcome
    // does not matter, so a rejection is swallowed.
    getFriendsList(played.credentials).catch(() => {});
    await vi.advanceTimersByTimeAsync(5_000);
    // Comparing sets ignores how many requests there were, yet an empty set would fail, so at
    // least one did go to the issuer.
    expect(new Set(fetched.mock.calls.map(([url]) => new URL(String(url)).origin))).toEqual(new Set([issuer]));
});
