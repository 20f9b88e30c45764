/*
 * Drives an `AccountSession` with a simulated phone in place of storage, relay and engine. Tests
 * change the fields of `phone` to make a facility refuse, fail or stay silent, and then compare
 * what is stored and `events`, the calls noted in their order. All of it is made anew before each
 * test, since a session remembers that its engine was started. Time is simulated too, so a wait of
 * seconds ends only when a test moves the clock.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { encodeBase64 } from '@/encryption/base64';
import type { Credentials } from '@/sync/relay/credentials';
import { type AccountFacilities, AccountSession } from './accountSession';

const textToBase64 = (text: string) => encodeBase64(new TextEncoder().encode(text), 'base64url');
/**
 * The account stands as `sub` in the middle part of the token. The secret is 32 bytes that each
 * hold the length of the name, 3 for ada and 5 for grace, so names of equal length would share a
 * secret.
 */
const sample = (account: string): Credentials => ({
    token: `e30.${textToBase64(JSON.stringify({ sub: account }))}.x`,
    secret: encodeBase64(new Uint8Array(32).fill(account.length), 'base64url'),
});
const ada = sample('ada');
const grace = sample('grace');

/** What the account session asked of the phone, in order. */
let events: string[];
let phone: {
    stored: Credentials | null;
    /** The relay that the user has chosen. `keptServer` is that of the account. */
    server: string;
    keptServer: string | null;
    start: () => Promise<void>;
    unregister: (signal: AbortSignal) => Promise<void>;
    endPushes: () => Promise<void>;
    reload: () => Promise<void>;
    /**
     * False makes the key store refuse both to store and to remove.
     */
    canStore: boolean;
    hasSpace: boolean;
    registered: (string | null)[];
};
let session: AccountSession;

beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'log').mockImplementation(() => {});
    events = [];
    phone = {
        stored: null,
        server: 'https://one.example',
        keptServer: null,
        start: async () => {},
        unregister: async () => {},
        endPushes: async () => {},
        reload: async () => {},
        canStore: true,
        hasSpace: true,
        registered: ['push', 'huawei'],
    };
    // Makes a facility that only notes its name and the values it is given. An unexpected value
    // thus shows up in the event and fails the comparison.
    const tell =
        (event: string) =>
        (...values: unknown[]) =>
            void events.push([event, ...values].join(' '));
    const facilities: AccountFacilities = {
        storeCredentials: async (credentials) => {
            if (phone.canStore) phone.stored = credentials;
            return phone.canStore;
        },
        removeCredentials: async () => {
            if (phone.canStore) phone.stored = null;
            events.push('remove credentials');
            return phone.canStore;
        },
        holdsAccount: async () => phone.stored !== null,
        issuerOf: () => phone.server,
        keepServer: (server) => {
            if (!phone.hasSpace) throw new Error('Not kept');
            phone.keptServer = server;
        },
        // The address kept at the sign-in wins over the present choice, so a sign-off finds its
        // relay after the user has chosen another.
        getServerUrl: () => phone.keptServer ?? phone.server,
        startEngine: (_, isFresh) => {
            events.push(isFresh ? 'create' : 'restore');
            return phone.start();
        },
        stopEngine: async () => tell('stop engine')(),
        pushTokens: [
            { name: 'push token', load: () => phone.registered[0] ?? null },
            { name: 'huawei push token', load: () => phone.registered[1] ?? null },
        ],
        unregisterPushToken: (_, token, { server, signal }) => {
            events.push(`unregister ${token} at ${server}`);
            return phone.unregister(signal);
        },
        endPushRegistration: tell('end registration'),
        // The kept address goes with the rest, so a step that needs it has to come before.
        wipe: () => {
            phone.keptServer = null;
            events.push('wipe');
        },
        closeStore: tell('close store'),
        endPushes: () => {
            events.push('end pushes');
            return phone.endPushes();
        },
        clearShownContent: async () => tell('clear content')(),
        trackLogout: tell('track'),
        reload: () => {
            events.push('reload');
            return phone.reload();
        },
    };
    session = new AccountSession(facilities);
});
afterEach(() => {
    vi.restoreAllMocks();
    vi.useRealTimers();
});

// Four characters of base64 hold 3 bytes, hence the length in the first message.
it.each([
    ['a short secret', { ...ada, secret: 'YWJj' }, 'Invalid secret key length: 3, expected 32'],
    ['a token without an account', { ...ada, token: 'a.b' }, 'Invalid token format'],
])('%s is refused before it is stored, where each start would meet it again', async (_, credentials, message) => {
    await expect(session.login(credentials)).rejects.toThrow(message);
    expect([phone.stored, events]).toEqual([null, []]);
    // A refused sign-in must not use up the one start of the engine.
    await session.login(ada);
    expect(events).toEqual(['create']);
});

it('starts nothing when the key store refuses', async () => {
    phone.canStore = false;
    await expect(session.login(ada)).rejects.toThrow('Failed to save credentials');
    expect(events).toEqual([]);
});

it('without space for the address of its relay no token is stored, and one that is there still goes', async () => {
    phone.hasSpace = false;
    await expect(session.login(ada)).rejects.toThrow('Not kept');
    expect([phone.stored, events]).toEqual([null, []]);
    // Set by hand, as if it had been stored while there was still space. The logout reports an
    // error and still ends with the new start.
    phone.stored = ada;
    await session.restore(ada);
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    await session.logout(ada, () => {});
    expect([phone.stored, events.at(-1)]).toEqual([null, 'reload']);
    expect(error).toHaveBeenCalled();
});

it('a second sign-in takes a new start of the app, because the engine starts once', async () => {
    phone.start = () => Promise.reject(new Error('no engine'));
    await expect(session.login(ada)).rejects.toThrow('no engine');
    const ended = vi.fn();
    // Not awaited, because it stays pending: the app is to start anew, with grace's credentials
    // already stored.
    session.login(grace).finally(ended);
    await vi.runAllTimersAsync();
    expect(phone.stored).toEqual(grace);
    expect(events).toEqual(['create', 'reload']);
    expect(ended).not.toHaveBeenCalled();
});

it('nobody takes the place of the signed-in account', async () => {
    await session.restore(ada);
    await expect(session.login(grace)).rejects.toThrow('Already signed in');
    // `restore` does not store what it is given, so null also shows that grace was not written.
    expect([phone.stored, events]).toEqual([null, ['restore']]);
});

it('a relay that went silent after the sign-in keeps nobody out', async () => {
    phone.start = () => new Promise(() => {});
    const signedIn = vi.fn();
    session.login(ada).then(signedIn);
    // The sign-in waits for the engine for more than 9 and at most 10 seconds, and then counts as
    // done.
    await vi.advanceTimersByTimeAsync(9_000);
    expect(signedIn).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1_000);
    expect(signedIn).toHaveBeenCalled();
});

it('signs off at the relay that it signed in at, and leaves nothing that comes late', async () => {
    await session.login(ada);
    phone.server = 'https://other.example';
    events = [];
    // The wipe comes twice: the second one takes what was written while the steps after the first
    // were running.
    await session.logout(ada, () => events.push('show signed out'));
    expect(events).toEqual([
        'track',
        'end registration',
        'end pushes',
        'unregister push at https://one.example',
        'unregister huawei at https://one.example',
        'stop engine',
        'wipe',
        'remove credentials',
        'show signed out',
        'clear content',
        'wipe',
        'reload',
    ]);
});

it.each([
    ['goes', true, null],
    ['the key store does not give up stays', false, 'https://one.example'],
])('a token that %s with the address of its relay', async (_, canRemove, keptServer) => {
    await session.login(ada);
    phone.server = 'https://other.example';
    phone.canStore = canRemove;
    await session.logout(ada, () => {});
    // The wipe sets this to null, so a token that stays needs its address written again, and that
    // is the former one, not the relay chosen since.
    expect(phone.keptServer).toBe(keptServer);
});

it('a silent relay and a failed new start do not keep anybody signed in', async () => {
    await session.restore(ada);
    // Answers only when the session gives up and aborts, while `endPushes` below never answers.
    // The logout still has to be over after 10 seconds in total.
    phone.unregister = (signal) =>
        new Promise((_, reject) => signal.addEventListener('abort', () => reject(new Error('aborted'))));
    phone.endPushes = () => new Promise(() => {});
    phone.reload = () => Promise.reject(new Error('not in development'));
    const left = vi.fn();
    session.logout(ada, () => {}).then(left);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(left).toHaveBeenCalled();
    expect(events.slice(-4)).toEqual(['remove credentials', 'clear content', 'wipe', 'reload']);
    // After the logout another account can sign in.
    phone.reload = async () => {};
    // This sign-in stays pending like the second one further up, so the timers are run instead of
    // awaiting it.
    session.login(grace);
    await vi.runAllTimersAsync();
    expect(phone.stored).toEqual(grace);
});

it('takes a token back once, also while it is being registered again', async () => {
    // Both names lead to the same token, which must be taken back only once.
    phone.registered = ['push', 'push'];
    await session.restore(ada);
    await session.logout(ada, () => {});
    expect(events.filter((event) => event.startsWith('unregister'))).toEqual([
        'unregister push at https://one.example',
    ]);
});

it('asks the relay nothing about a phone that it never knew', async () => {
    // Without a token even `endPushes` is not called.
    phone.registered = [null, null];
    await session.restore(ada);
    await session.logout(ada, () => {});
    expect(events.filter((event) => /unregister|pushes/.test(event))).toEqual([]);
});

it.each([
    { now: null, expected: ['close store', 'stop engine', 'wipe', 'reload'] },
    { now: grace, expected: ['close store', 'stop engine', 'reload'] },
])('gives way to another tab, and touches nothing of who is there now: $now.secret', async ({ now, expected }) => {
    await session.restore(ada);
    // Stands for another tab that has signed out or signed in meanwhile. With nobody there the
    // local data is wiped; with grace there it belongs to her account and stays. In neither case
    // are credentials removed.
    phone.stored = now;
    events = [];
    await session.giveWay();
    expect(events).toEqual(expected);
});
