import { hmac } from '@noble/hashes/hmac.js';
import { sha512 } from '@noble/hashes/sha2.js';
import { concatBytes } from '@noble/hashes/utils.js';
import { ROOT_KEY_SUFFIX } from '@/constants/protocol';
import { encodeUTF8 } from './text';

/**
 * The two halves of one HMAC-SHA512. Child keys are derived from the chain code only, so a key reveals no other key.
 */
interface KeyTreeNode {
    key: Uint8Array;
    chainCode: Uint8Array;
}

function createNode(hmacKey: Uint8Array, message: Uint8Array): KeyTreeNode {
    const digest = hmac(sha512, hmacKey, message);
    return { key: digest.slice(0, 32), chainCode: digest.slice(32) };
}

export function deriveSecretKeyTreeRoot(seed: Uint8Array, usage: string): KeyTreeNode {
    return createNode(encodeUTF8(usage + ROOT_KEY_SUFFIX), seed);
}

export function deriveSecretKeyTreeChild(chainCode: Uint8Array, label: string): KeyTreeNode {
    return createNode(chainCode, concatBytes(Uint8Array.of(0), encodeUTF8(label)));
}

/** The 32-byte key at the end of the path. */
export function deriveKey(seed: Uint8Array, usage: string, path: readonly string[]): Uint8Array {
    let node = deriveSecretKeyTreeRoot(seed, usage);
    for (const label of path) node = deriveSecretKeyTreeChild(node.chainCode, label);
    return node.key;
}
