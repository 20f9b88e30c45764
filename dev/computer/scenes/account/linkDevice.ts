/*
 * Plays either side of linking a phone to an account, over a key pair whose public half travels in
 * the link. With a link, it encrypts the account secret to that public key and hands the answer to
 * the relay. Without one, it makes a key pair, shows the link as a QR code and leaves
 * `waitForAnswer` polling in the background. The outcome of that wait appears only in the
 * computer's log.
 */
import { setTimeout } from 'node:timers/promises';
import { ACCOUNT_PAIRING_URL_PREFIX as PREFIX } from '@/constants/pairingLinks';
import { decodeBase64, encodeBase64 } from '@/encryption/base64';
import { decryptBox, encryptBox } from '@/encryption/libsodium';
import { sodium } from '@/platform/cryptography/sodium';
import type { Computer } from '../../computer';
import type { Scene } from '../scene';
import { drawQr } from './qr';

const WAIT_MS = 5 * 60_000;

export const linkDevice: Scene = {
    name: 'link-device',
    usage: `[${PREFIX}…]`,
    help: 'The second phone: with a link it lets that phone in, without one it asks to be let in',
    run: async (computer, [link]) => {
        await sodium.ready;
        if (link) {
            if (!link.startsWith(PREFIX)) throw new Error(`Not a link that begins with ${PREFIX}`);
            // The key is decoded and encoded again because the link carries it as base64url, while
            // the asking side gives the relay the default encoding.
            const publicKey = decodeBase64(link.slice(PREFIX.length));
            const response = encodeBase64(encryptBox(computer.keys.secret, publicKey));
            const known = computer.relay.linking.answer(computer.account, encodeBase64(publicKey), response);
            return known ? 'The other phone is signed in' : 'Nobody asks under this link';
        }
        const { publicKey, privateKey } = sodium.boxKeyPair();
        // Not awaited, so that the link is printed while the wait goes on. The first `ask` still
        // runs before the link is returned, since an async function runs at once up to its first
        // `await`.
        void waitForAnswer(computer, encodeBase64(publicKey), privateKey);
        const asked = PREFIX + encodeBase64(publicKey, 'base64url');
        return `${drawQr(asked)}\n${asked}`;
    },
};

async function waitForAnswer({ relay, log }: Computer, publicKey: string, privateKey: Uint8Array): Promise<void> {
    // Asks about once a second for five minutes, then ends without a log entry if nobody has
    // answered.
    for (const end = Date.now() + WAIT_MS; Date.now() < end; ) {
        const wish = relay.linking.ask(publicKey);
        if (wish.state === 'authorized') {
            const secret = decryptBox(decodeBase64(wish.response), privateKey);
            const accountId = relay.accounts.byToken(wish.token)?.id;
            // An account secret has 32 bytes. A box that does not open fails the same test,
            // because `?.` then yields no length.
            log(secret?.length === 32 ? `Linked to account ${accountId}` : 'The answer to the linking does not open');
            return;
        }
        // With `ref: false`, the timer does not keep the process alive merely to wait for an
        // answer.
        await setTimeout(1000, undefined, { ref: false });
    }
}
