import { setTimeout } from 'node:timers/promises';

/** The relay tells of a new computer or session before that gives its first sign of life. */
const FIRST_SIGN_MS = 40;

export async function beforeFirstSign(): Promise<void> {
    await setTimeout(FIRST_SIGN_MS);
}
