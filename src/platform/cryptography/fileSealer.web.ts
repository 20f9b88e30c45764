/*
 * Builds an XSalsa20-Poly1305 secret box in steps, pausing between them so that the page stays
 * responsive. Nonce, authenticator and ciphertext share one array, and each step encrypts straight
 * into it.
 */
import { poly1305 } from '@noble/ciphers/_poly1305.js';
import { xsalsa20 } from '@noble/ciphers/salsa.js';
import { createBreather } from '@/utils/async/breather';
import type { FileSealer } from './fileSealer.types';

const AUTHENTICATOR_BYTES = 16;
const BLOCK_BYTES = 64;
/** The first bytes of the cipher's stream are the authenticator's key. The bytes after them encrypt the file. */
const KEY_BYTES = 32;
const STEP_BLOCKS = 512;

export const sealFile: FileSealer = async (plain, nonce, key) => {
    const breathe = createBreather();
    const envelope = new Uint8Array(nonce.length + AUTHENTICATOR_BYTES + plain.length);
    const cipherText = envelope.subarray(nonce.length + AUTHENTICATOR_BYTES);

    const first = new Uint8Array(BLOCK_BYTES);
    first.set(plain.subarray(0, BLOCK_BYTES - KEY_BYTES), KEY_BYTES);
    // The first 32 bytes are zero, so encrypting them leaves the bare stream there: the
    // authenticator's key.
    xsalsa20(key, nonce, first, first);
    const authenticator = poly1305.create(first.subarray(0, KEY_BYTES));
    // A 10-byte file takes 10 bytes; the rest of the block is bare stream and would not fit.
    cipherText.set(first.subarray(KEY_BYTES, KEY_BYTES + plain.length));

    let done = Math.min(plain.length, BLOCK_BYTES - KEY_BYTES);
    authenticator.update(cipherText.subarray(0, done));
    // Block 0 covered 32 bytes of the file, so byte 32 starts block 1 and the next step starts at
    // block 513.
    for (let block = 1; done < plain.length; block += STEP_BLOCKS) {
        await breathe();
        const end = done + STEP_BLOCKS * BLOCK_BYTES;
        const step = cipherText.subarray(done, end);
        xsalsa20(key, nonce, plain.subarray(done, end), step, block);
        authenticator.update(step);
        done += step.length;
    }
    envelope.set(nonce);
    envelope.set(authenticator.digest(), nonce.length);
    return envelope;
};
