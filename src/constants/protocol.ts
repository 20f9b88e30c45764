/**
 * Values on which the app, the relay and the computers must agree. Changing one makes every stored record unreadable,
 * so test vectors hold them fixed.
 */

/** Usage labels of the key tree. */
export const CONTENT_KEY_LABEL = 'Ombrix Sealer';
export const ANALYTICS_KEY_LABEL = 'Ombrix Anon';
export const BLOB_KEY_LABEL = 'Ombrix Blob';

/** Follows the usage label in the HMAC key of a tree's root. The blank at its start belongs to it. */
export const ROOT_KEY_SUFFIX = ' Root Key v1';

/** AES-256-GCM output: nonce, ciphertext, tag. */
export const AES_NONCE_BYTES = 12;
export const AES_TAG_BYTES = 16;

/** The length of the account secret. */
export const SECRET_BYTES = 32;

/** Worktree N of the repository R lies at R/<this folder>/N. */
export const WORKTREE_DIR = '.ombrix/worktrees';
