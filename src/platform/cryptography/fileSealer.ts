import { concatBytes } from '@noble/hashes/utils.js';
import type { FileSealer } from './fileSealer.types';
import { sodium } from './sodium';

/** Native code is quick enough to seal a whole file at once. */
export const sealFile: FileSealer = async (plain, nonce, key) =>
    concatBytes(nonce, sodium.sealSecretBox(plain, nonce, key));
