/*
 * Tests how devices get into an account and stay there: signing in with a secret, pairing a phone
 * or a computer, and replacing a token that the relay refuses. The app's own functions talk to one
 * local relay, which all tests share and whose address is set globally before the first of them.
 * The token tests also install a global renewal handler, through which a refused call gets a new
 * token, and take it out again after each test.
 */
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { AuthRequestNotFoundError, approveTerminal } from '@/auth/authApprove';
import { authGetToken } from '@/auth/authGetToken';
import { authQRStart, authQRWait, generateAuthKeyPair } from '@/auth/authQRWait';
import { TokenReplacement } from '@/auth/tokenReplacement';
import { ACCOUNT_PAIRING_URL_PREFIX, TERMINAL_PAIRING_URL_PREFIX } from '@/constants/pairingLinks';
import { decodeBase64, encodeBase64 } from '@/encryption/base64';
import { Encryption } from '@/encryption/encryption';
import { random } from '@/platform/cryptography/random';
import { sodium } from '@/platform/cryptography/sodium';
import { isTokenTaken } from '@/sync/relay/isTokenTaken';
import { attemptRelayCall } from '@/sync/relay/relayCall';
import { setServerUrl } from '@/sync/relay/serverConfig';
import { renewTokensWith } from '@/sync/relay/tokenRenewal';
import { answerPairing, openPairing } from './computer/pairing';
import { Tokens } from './relay/tokens';
import { type Local, startLocal } from './startLocal';

// The local relay checks signatures, headers and the length of encrypted answers. The simulated computer decrypts them.
let local: Local;
beforeAll(async () => {
    // Making keys and signatures needs libsodium to have finished loading.
    await sodium.ready;
    local = await startLocal({ tempo: 0, seed: 1, testAccount: true });
    setServerUrl(local.relay.url);
});
afterAll(async () => {
    // The address is a global setting, so it is cleared before the relay behind it closes.
    setServerUrl(null);
    await local.close();
});

/**
 * Gives undefined for a token that the relay does not know.
 */
const accountOf = (token: string | undefined) => local.relay.accounts.byToken(token!)?.id;

it('signs in to the account of a secret, and to no other', async () => {
    const secret = random.bytes(32);
    const id = accountOf(await authGetToken(secret));
    // Without this check, two unknown tokens would both give undefined and pass as the same
    // account.
    expect(id).toBeTruthy();
    expect(accountOf(await authGetToken(secret))).toBe(id);
    expect(accountOf(await authGetToken(random.bytes(32)))).not.toBe(id);
});

it('is let in by another phone', async () => {
    const keyPair = generateAuthKeyPair();
    // The new phone's request has to be at the relay before the other phone can answer it.
    expect(await authQRStart(keyPair)).toBe('started');
    const link = ACCOUNT_PAIRING_URL_PREFIX + encodeBase64(keyPair.publicKey, 'base64url');
    expect(await local.command(`link-device ${link}`)).toBe('The other phone is signed in');
    const { account, credentials } = local.testAccount!;
    // The answer brings the secret as bytes, while the credentials hold it as text, hence the
    // decoding.
    expect(await authQRWait(keyPair)).toEqual({ token: account.token, secret: decodeBase64(credentials.secret) });
});

it('lets computers in, old and new, each once', async () => {
    // A new secret means a new account, so in the first round the computer can belong to it only
    // through this pairing.
    const secret = random.bytes(32);
    const token = (await authGetToken(secret))!;
    const { contentDataKey } = await Encryption.create(secret);
    const credentials = { token, secret: encodeBase64(secret, 'base64url') };
    const approve = (link: string) =>
        approveTerminal(credentials, contentDataKey, decodeBase64(link.slice(TERMINAL_PAIRING_URL_PREFIX.length)));

    for (const legacy of [false, true]) {
        const { link, paired } = await openPairing(local.computer, { legacy });
        expect(await approve(link)).toBe(true);
        // The approval only leaves an answer at the relay. The computer has changed its account
        // once `paired` resolves.
        await paired;
        expect(local.computer.account.id).toBe(accountOf(token));
        // The app may approve a second time, if the relay's answer to the first was lost.
        expect(await approve(link)).toBe(true);
    }

    // This request has its answer before the app approves it. The app then reports false and sends
    // no approval of its own.
    const answered = await openPairing(local.computer);
    await answerPairing(local.computer, answered.link);
    // The spy comes after the pairing was answered, so it counts only the requests of `approve`.
    // It still lets them through to the relay.
    const requests = vi.spyOn(globalThis, 'fetch');
    expect(await approve(answered.link)).toBe(false);
    expect(requests).toHaveBeenCalledOnce();
    // The single request carries no token, so nothing was sent in the name of the account.
    expect(new Headers(requests.mock.calls[0]?.[1]?.headers).has('Authorization')).toBe(false);
    requests.mockRestore();

    // An expired request is an error, unlike an answered one, which gives false.
    const expired = await openPairing(local.computer);
    expired.expire();
    await expect(approve(expired.link)).rejects.toThrow(AuthRequestNotFoundError);
});

describe('a token that the relay no longer takes', () => {
    // The reader ignores the response, so "profile" means only that the relay accepted the call in
    // the end, with the given token or with its replacement.
    const askProfile = (token: string) =>
        attemptRelayCall(
            local.relay.url,
            { token },
            { path: '/v1/account/profile', failure: 'No profile', read: async () => 'profile' },
        );
    /** A token that the relay signed before it lost its secret. Only the account id in it matters here. */
    const lostToken = (sub: string) => new Tokens(random.uuid()).issue({ sub, key: '' });
    // Puts a TokenReplacement over a key store in memory and makes it the handler for refused
    // tokens. Signing in is real but counted, and `events` keeps the order in which the
    // replacement reports.
    const signedInWith = (token: string, events: string[]) => {
        const { secret } = local.testAccount!.credentials;
        let stored = { token, secret };
        const signIn = vi.fn((given: Uint8Array) => authGetToken(given, local.relay.url));
        const replacement = new TokenReplacement({
            getCredentials: async () => stored,
            storeCredentials: async (given) => {
                stored = given;
                return true;
            },
            signIn,
            isTaken: isTokenTaken,
            adoptToken: () => events.push('adopted'),
            tellUnknown: (isUnknown) => events.push(isUnknown ? 'unknown' : 'known'),
        });
        renewTokensWith(replacement.replace);
        // `stored` is handed out as a function because the variable is reassigned when new
        // credentials are stored; a plain value would stay at the old token.
        return { signIn, stored: () => stored.token, replacement };
    };
    // The handler is global, so a later refused call would otherwise still reach the replacement
    // of this test.
    afterEach(() => renewTokensWith(async () => null));

    it('is replaced once for all calls together, also for those that still hold the old one', async () => {
        const { account } = local.testAccount!;
        const old = lostToken(account.id);
        const events: string[] = [];
        const { signIn, stored } = signedInWith(old, events);
        expect(await Promise.all([1, 2, 3].map(() => askProfile(old)))).toEqual(['profile', 'profile', 'profile']);
        // This call comes after the replacement and still brings the old token. It must find the
        // new one without a second sign-in.
        expect(await askProfile(old)).toBe('profile');
        expect(signIn).toHaveBeenCalledOnce();
        expect([stored(), events]).toEqual([account.token, ['known', 'adopted']]);
    });

    it('stays when the relay knows only a new account, which is told, and not asked for again at once', async () => {
        // The token names another account than the one the secret opens, so signing in leads to an
        // account that does not match it.
        const old = lostToken('somebody-else');
        const events: string[] = [];
        const { signIn, stored } = signedInWith(old, events);
        // Both calls fail, but the count below shows that the second does not sign in again.
        for (let call = 0; call < 2; call++) await expect(askProfile(old)).rejects.toThrow('No profile: 401');
        expect(signIn).toHaveBeenCalledOnce();
        expect([stored(), events]).toEqual([old, ['unknown']]);
    });

    it.each([
        { of: 'this account, which the relay takes', signIns: 0 },
        { of: 'this account, which it refuses as well', signIns: 1 },
        { of: 'another account', signIns: 0 },
    ])('gives way to what another tab has stored: a token of $of', async ({ of, signIns }) => {
        const { account } = local.testAccount!;
        const isOwn = of.startsWith('this');
        // The wording of each case decides the stored token: "takes" gives the valid one,
        // "refuses" a lost one of the same account, and "another account" a lost one of somebody
        // else.
        const held = of.endsWith('takes') ? account.token : lostToken(isOwn ? account.id : 'somebody-else');
        const events: string[] = [];
        const { signIn, stored } = signedInWith(held, events);
        // Each lost token is signed with a new random secret, so this one differs from the stored
        // one even if both name the same account.
        const asked = askProfile(lostToken(account.id));
        if (isOwn) expect(await asked).toBe('profile');
        else await expect(asked).rejects.toThrow('No profile: 401');
        expect(signIn).toHaveBeenCalledTimes(signIns);
        expect([stored(), events]).toEqual(isOwn ? [account.token, ['known', 'adopted']] : [held, []]);
    });

    it('puts nothing into the key store once a logout has begun', async () => {
        const old = lostToken(local.testAccount!.account.id);
        const { stored, replacement } = signedInWith(old, []);
        // The end comes before the refused call, so that call finds no replacement and fails with
        // the relay's 401.
        await replacement.end();
        await expect(askProfile(old)).rejects.toThrow('No profile: 401');
        expect(stored()).toBe(old);
    });
});
