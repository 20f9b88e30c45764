import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { AuthRequestNotFoundError, approveTerminal } from '@/auth/authApprove';
import { authGetToken } from '@/auth/authGetToken';
import { authQRStart, authQRWait, generateAuthKeyPair } from '@/auth/authQRWait';
import { ACCOUNT_PAIRING_URL_PREFIX, TERMINAL_PAIRING_URL_PREFIX } from '@/constants/pairingLinks';
import { decodeBase64, encodeBase64 } from '@/encryption/base64';
import { Encryption } from '@/encryption/encryption';
import { random } from '@/platform/cryptography/random';
import { sodium } from '@/platform/cryptography/sodium';
import { setServerUrl } from '@/sync/relay/serverConfig';
import { answerPairing, openPairing } from './computer/pairing';
import { type Local, startLocal } from './startLocal';

// The relay checks signatures, headers and the length of every sealed answer; the computer opens what it is given.
let local: Local;
beforeAll(async () => {
    await sodium.ready;
    local = await startLocal({ tempo: 0, seed: 1, testAccount: true });
    setServerUrl(local.relay.url);
});
afterAll(async () => {
    setServerUrl(null);
    await local.close();
});

const accountOf = (token: string | undefined) => local.relay.accounts.byToken(token!)?.id;

it('signs in to the account of a secret, and to no other', async () => {
    const secret = random.bytes(32);
    const id = accountOf(await authGetToken(secret));
    expect(id).toBeTruthy();
    expect(accountOf(await authGetToken(secret))).toBe(id);
    expect(accountOf(await authGetToken(random.bytes(32)))).not.toBe(id);
});

it('is let in by another phone', async () => {
    const keyPair = generateAuthKeyPair();
    expect(await authQRStart(keyPair)).toBe(true);
    const link = ACCOUNT_PAIRING_URL_PREFIX + encodeBase64(keyPair.publicKey, 'base64url');
    expect(await local.command(`link-device ${link}`)).toBe('The other phone is signed in');
    const { account, credentials } = local.testAccount!;
    expect(await authQRWait(keyPair)).toEqual({ token: account.token, secret: decodeBase64(credentials.secret) });
});

it('lets computers in, old and new, each once', async () => {
    const secret = random.bytes(32);
    const token = (await authGetToken(secret))!;
    const { contentDataKey } = await Encryption.create(secret);
    const credentials = { token, secret: encodeBase64(secret, 'base64url') };
    const approve = (link: string) =>
        approveTerminal(credentials, contentDataKey, decodeBase64(link.slice(TERMINAL_PAIRING_URL_PREFIX.length)));

    for (const legacy of [false, true]) {
        const { link, paired } = await openPairing(local.computer, { legacy });
        await approve(link);
        await paired;
        expect(local.computer.account.id).toBe(accountOf(token));
    }

    const answered = await openPairing(local.computer);
    await answerPairing(local.computer, answered.link);
    const requests = vi.spyOn(globalThis, 'fetch');
    await approve(answered.link);
    expect(requests).toHaveBeenCalledOnce();
    expect(new Headers(requests.mock.calls[0]?.[1]?.headers).has('Authorization')).toBe(false);
    requests.mockRestore();

    const expired = await openPairing(local.computer);
    expired.expire();
    await expect(approve(expired.link)).rejects.toThrow(AuthRequestNotFoundError);
});
