/*
 * Plays a phone and a relay around the push registration, and checks what the relay is told, what
 * the phone remembers and how often the user is asked. ombrixTest sets the phone's permission,
 * project and tokens, while the replaced fetch writes each request into a list that the tests
 * compare with the stored tokens. The hooks give each test an empty store and a fresh phone. State
 * inside the modules, such as the listener for Huawei tokens, outlives a test, so the order of the
 * tests matters.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { HuaweiPush } from '@/platform/notifications/huaweiPush.types';
import { accountStore } from '@/platform/storage/keyValueStore';
import * as systemSettings from '@/platform/system/systemSettings';
import {
    loadRegisteredHuaweiPushToken,
    loadRegisteredPushToken,
    saveRegisteredHuaweiPushToken,
    saveRegisteredPushToken,
} from '../../storage/persistence';
import { endPushRegistration, tokenOnItsWay } from './deviceToken';
import { resetHuaweiPushState } from './huaweiPushRegistration';
import {
    getCurrentExpoPushToken,
    getCurrentPushDeviceMetadata,
    getOwnPushToken,
    removePushToken,
    requestPushPermissionOrOpenSettings,
    syncCurrentPushToken,
} from './pushRegistration';

const account = { token: 'secret' };
const granted = { status: 'granted', granted: true, canAskAgain: true };
/**
 * Here the system can still show its question. With canAskAgain false, as in the next one, only
 * the system settings can change the answer.
 */
const open = { status: 'undetermined', granted: false, canAskAgain: true };
const refused = { status: 'denied', granted: false, canAskAgain: false };

const { ombrixTest } = globalThis as unknown as {
    ombrixTest: {
        playPushPhone(changes: object): { timesAsked: number };
        timesAppSettingsOpened(): number;
        playHuaweiPush(push: HuaweiPush | null): void;
    };
};

/** The requests that the relay has received, in order. */
let told: string[];
/**
 * Makes the relay answer each DELETE with 403, while a POST still succeeds.
 */
let refuseDeletes: boolean;
/**
 * Later calls of playPushPhone within a test count on this same object, so their results need not
 * be kept.
 */
let phone: { timesAsked: number };

/** Leaves some time for background work that no call waits for. */
const settled = () => new Promise((resolve) => setTimeout(resolve, 5));

beforeEach(() => {
    accountStore.clearAll();
    told = [];
    refuseDeletes = false;
    // Sets all five values, the count included, so that a test only has to pass what differs.
    phone = ombrixTest.playPushPhone({
        permission: granted,
        reply: granted,
        projectId: 'project',
        token: 'new',
        timesAsked: 0,
    });
    vi.stubGlobal('fetch', async (url: string, { method, body }: RequestInit) => {
        // A DELETE has no body here, so its token is read from the end of the address.
        const what = body ? JSON.parse(String(body)) : { token: url.split('/').at(-1) };
        // A POST of token "new" for Expo becomes "POST new expo". A DELETE has no provider, and
        // the filter leaves out the gap: "DELETE old".
        told.push([method, what.token, what.provider].filter(Boolean).join(' '));
        // The body claims success even with a 403, so only the status shows the refusal.
        return Response.json({ success: true }, { status: refuseDeletes && method === 'DELETE' ? 403 : 200 });
    });
    for (const level of ['log', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
});

afterEach(() => {
    ombrixTest.playHuaweiPush(null);
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
});

describe('registering this device', () => {
    // An unchanged token is sent again but not deleted. A changed one is registered before the old
    // one is removed, and a refused removal does not spoil the registration.
    it.each([
        { case: 'for the first time', told: ['POST new expo'] },
        { case: 'again', previous: 'new', told: ['POST new expo'] },
        { case: 'with a changed token', previous: 'old', told: ['POST new expo', 'DELETE old'] },
        { case: 'while the old token stays', previous: 'old', refuse: true, told: ['POST new expo', 'DELETE old'] },
    ])('$case', async ({ previous, refuse = false, told: expected }) => {
        if (previous) saveRegisteredPushToken(previous);
        refuseDeletes = refuse;
        expect(await syncCurrentPushToken(account)).toMatchObject({ registered: true, token: 'new' });
        expect(told).toEqual(expected);
        expect(loadRegisteredPushToken()).toBe('new');
    });

    it.each([
        { case: 'asks, and takes a yes', play: { permission: open }, registered: true, asked: 1 },
        { case: 'asks, and takes a no', play: { permission: open, reply: refused }, registered: false, asked: 1 },
        { case: 'does not ask again', play: { permission: refused }, registered: false, asked: 0 },
        { case: 'needs a project', play: { projectId: null }, registered: false, asked: 0 },
    ])('$case', async ({ play, registered, asked }) => {
        saveRegisteredPushToken('old');
        ombrixTest.playPushPhone(play);
        // Being impatient lets the call ask even if the app has already asked by itself, as the
        // next test shows.
        const result = await syncCurrentPushToken(account, { impatient: true });
        // Without a registration the result still names the token that was stored before.
        expect([result.registered, result.token]).toEqual([registered, registered ? 'new' : 'old']);
        expect(phone.timesAsked).toBe(asked);
        expect(told.length > 0).toBe(registered);
        expect(await getCurrentExpoPushToken()).toBe(registered ? 'new' : 'old');
    });
});

it('asks once by itself, and whenever somebody wants it', async () => {
    // After the first "no" the system still allows the app to ask once more.
    ombrixTest.playPushPhone({ permission: open, reply: { status: 'denied', granted: false, canAskAgain: true } });
    await syncCurrentPushToken(account);
    // The call above uses up the question that the app may ask by itself. The count starts again
    // so that the list below shows only what follows.
    phone.timesAsked = 0;
    const asked: number[] = [];
    for (const call of [
        () => syncCurrentPushToken(account),
        () => requestPushPermissionOrOpenSettings(),
        () => syncCurrentPushToken(account),
        () => syncCurrentPushToken(account, { impatient: true }),
    ]) {
        await call();
        asked.push(phone.timesAsked);
    }
    // The counts add up: the quiet calls ask nothing, while the button and the impatient call ask
    // once each.
    expect(asked).toEqual([0, 1, 1, 2]);
});

// The phone is only asked while the system allows it, and the reply is then the yes set in
// beforeEach. An empty permission is neither granted nor askable, so it leads to the settings like
// a refusal.
it.each([
    { permission: granted, expected: { granted: true, openedSettings: false }, asked: 0, opened: 0 },
    { permission: open, expected: { granted: true, openedSettings: false }, asked: 1, opened: 0 },
    { permission: refused, expected: { granted: false, openedSettings: true }, asked: 0, opened: 1 },
    { permission: {}, expected: { granted: false, openedSettings: true }, asked: 0, opened: 1 },
])('the button for a permission of $permission.status', async ({ permission, expected, asked, opened }) => {
    // This counter is not set back between tests, so only the difference counts.
    const openedBefore = ombrixTest.timesAppSettingsOpened();
    ombrixTest.playPushPhone({ permission });
    expect(await requestPushPermissionOrOpenSettings()).toMatchObject(expected);
    expect([phone.timesAsked, ombrixTest.timesAppSettingsOpened() - openedBefore]).toEqual([asked, opened]);
});

it('the button tells its caller when the settings do not open', async () => {
    ombrixTest.playPushPhone({ permission: refused });
    // openAppSettings reports the failure as false instead of throwing, so the function under test
    // has to turn it into an error.
    vi.spyOn(systemSettings, 'openAppSettings').mockResolvedValueOnce(false);
    await expect(requestPushPermissionOrOpenSettings()).rejects.toThrow('did not open');
});

describe('the other push service', () => {
    // No earlier test may leave a listener behind: the module listens once until it is reset, and
    // this set would then stay empty.
    it('registers its token and each new one', async () => {
        const listeners = new Set<(payload: unknown) => void>();
        ombrixTest.playHuaweiPush({
            getToken: async () => ({ result: 'h1' }),
            onTokenReceived: (listener) => {
                listeners.add(listener);
                return () => listeners.delete(listener);
            },
        });
        await syncCurrentPushToken(account);
        // With an Expo token at hand the call does not wait for the Huawei registration, which
        // needs this moment to finish.
        await settled();
        await syncCurrentPushToken(account);
        await settled();
        // Both services register side by side, so the requests are sorted before comparing. The
        // second round sends only the Expo token again, because h1 is already stored.
        expect(told.sort()).toEqual(['POST h1 huawei', 'POST new expo', 'POST new expo']);
        expect(listeners.size).toBe(1);
        const [listener] = listeners;
        // The empty result and null hold no token and are passed over. A token may come in an
        // object or as a bare string.
        for (const payload of [{ result: '' }, null, { token: 'h2' }, 'h3']) listener?.(payload);
        await settled();
        expect(told.slice(3)).toEqual(['POST h2 huawei', 'POST h3 huawei']);
        expect(loadRegisteredHuaweiPushToken()).toBe('h3');
        resetHuaweiPushState();
        // Called by hand although it has been removed: with the account forgotten, even a late
        // token is ignored.
        listener?.('h4');
        await settled();
        expect([listeners.size, loadRegisteredHuaweiPushToken()]).toEqual([0, 'h3']);
    });

    it('is the only one on some phones', async () => {
        // Without an Expo token the call itself waits for this service and returns its token, so
        // nothing has to settle here.
        const play = (token: string | null) =>
            ombrixTest.playHuaweiPush({ getToken: async () => ({ result: token }), onTokenReceived: () => () => {} });
        play('h1');
        ombrixTest.playPushPhone({ token: null });
        expect(await syncCurrentPushToken(account)).toMatchObject({ registered: true, token: 'h1' });
        ombrixTest.playPushPhone({ projectId: null });
        // A token other than the stored h1 is needed, since an unchanged one would not be sent
        // again.
        play('h2');
        expect(await syncCurrentPushToken(account)).toMatchObject({ registered: true, token: 'h2' });
        expect(told).toEqual(['POST h1 huawei', 'POST h2 huawei']);
        expect(await getOwnPushToken()).toBe('h2');
    });

    it('may fail without harm', async () => {
        ombrixTest.playHuaweiPush({
            getToken: () => Promise.reject(new Error('no HMS Core')),
            onTokenReceived: () => () => {},
        });
        expect(await syncCurrentPushToken(account)).toMatchObject({ registered: true });
        await settled();
        // The token is only stored after the relay has taken it, and here there was none to send.
        expect(loadRegisteredHuaweiPushToken()).toBeNull();
    });
});

it('a removed token is forgotten only once the relay has removed it', async () => {
    saveRegisteredPushToken('expo');
    saveRegisteredHuaweiPushToken('huawei');
    refuseDeletes = true;
    // The token stays stored after the refusal, so that the removal can be tried again.
    await expect(removePushToken(account, 'huawei')).rejects.toThrow('Failed to unregister push token: 403');
    expect(loadRegisteredHuaweiPushToken()).toBe('huawei');
    refuseDeletes = false;
    await removePushToken(account, 'huawei');
    // Only the entry that held this token is cleared, and the Expo token stays.
    expect([loadRegisteredPushToken(), loadRegisteredHuaweiPushToken()]).toEqual(['expo', null]);
});

it('names the device once when its name is its model', () => {
    // The version may be any text without blanks, but the rest of the label has to match exactly.
    expect(getCurrentPushDeviceMetadata()).toEqual({
        deviceLabel: 'Browser • Android',
        appLabel: expect.stringMatching(/^Ombrix \S+ • build 1 • simulator$/),
    });
});

// The last test, since nothing is registered in this run of the program any more.
it('once a log-out has begun no token is registered, and the one that was on its way is known', async () => {
    // Does nothing until the promise below puts its own resolve here, which happens at once.
    let answer = (_: string) => {};
    const asked = new Promise<string>((resolve) => {
        answer = resolve;
    });
    ombrixTest.playHuaweiPush({ getToken: () => asked, onTokenReceived: () => () => {} });
    // This relay never answers: a request ends only when its signal is aborted.
    vi.stubGlobal('fetch', (_: string, { signal, body }: RequestInit) => {
        told.push(JSON.parse(String(body)).token);
        return new Promise((_, refuse) => signal?.addEventListener('abort', () => refuse(new Error('Aborted'))));
    });
    const registration = syncCurrentPushToken(account);
    await settled();
    endPushRegistration();
    // The Huawei token arrives after the log-out has begun, so it must not reach the relay.
    answer('h1');
    await expect(registration).rejects.toThrow();
    await expect(syncCurrentPushToken(account)).rejects.toThrow();
    // Only the Expo token was sent. It was never confirmed, so it is not stored, but it is still
    // known as on its way and a log-out can take it back.
    expect([told, tokenOnItsWay('expo'), loadRegisteredPushToken()]).toEqual([['new'], 'new', null]);
});
