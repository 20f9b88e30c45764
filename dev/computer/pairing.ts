import { TERMINAL_PAIRING_URL_PREFIX } from '@/constants/pairingLinks';
import { decodeBase64, encodeBase64 } from '@/encryption/base64';
import { decryptBox, encryptBox } from '@/encryption/libsodium';
import { sodium } from '@/platform/cryptography/sodium';
import { AccountKeys } from './accountKeys';
import type { Computer } from './computer';

/**
 * Returns a link that nobody waits for, such as an old one in the terminal. The relay still accepts an answer to it.
 */
export async function openDeadPairing({ relay }: Computer): Promise<string> {
    await sodium.ready;
    const { publicKey } = sodium.boxKeyPair();
    relay.pairing.request({ publicKey: encodeBase64(publicKey), supportsV2: true });
    return TERMINAL_PAIRING_URL_PREFIX + encodeBase64(publicKey, 'base64url');
}

export interface PairingLink {
    /** What a phone opens or scans. */
    link: string;
    /** Resolves when a phone has answered and the computer has joined its account. */
    paired: Promise<void>;
    /** Lets the request time out. A phone that answers is then told that the request is too old. */
    expire(): void;
}

/** Asks to join an account. A legacy daemon gets the account secret instead of the content key. */
export async function openPairing(computer: Computer, { legacy = false } = {}): Promise<PairingLink> {
    await sodium.ready;
    const { publicKey, privateKey } = sodium.boxKeyPair();
    const request = computer.relay.pairing.request({ publicKey: encodeBase64(publicKey), supportsV2: !legacy });
    const paired = request.answered.then(async ({ token, response }) => {
        const opened = decryptBox(decodeBase64(response), privateKey);
        const account = computer.relay.accounts.byToken(token);
        if (!opened || !account) throw new Error('The answer to the pairing request does not open');
        const keys = legacy
            ? await AccountKeys.ofSecret(opened, { legacy })
            : AccountKeys.ofContentKey(opened.subarray(1));
        await computer.join(account, keys);
        computer.log(`Paired with account ${account.id}`);
    });
    paired.catch((error) => computer.log(`Pairing failed: ${error}`));
    return {
        link: TERMINAL_PAIRING_URL_PREFIX + encodeBase64(publicKey, 'base64url'),
        paired,
        expire: request.expire,
    };
}

/** Answers the link as another phone of the computer's account, before the app does. */
export async function answerPairing(computer: Computer, link: string): Promise<void> {
    const publicKey = decodeBase64(link.slice(link.indexOf('?') + 1));
    const response = encryptBox(Uint8Array.of(0, ...computer.keys.contentKey), publicKey);
    const answer = await fetch(`${computer.relay.url}/v1/auth/response`, {
        method: 'POST',
        headers: {
            Authorization: `Bearer ${computer.account.token}`,
            'Content-Type': 'application/json',
            'X-Ombrix-Client': 'android/0.0.0',
        },
        body: JSON.stringify({ publicKey: encodeBase64(publicKey), response: encodeBase64(response) }),
    });
    if (!answer.ok) throw new Error(`The relay refused the answer: ${answer.status}`);
}
