import { setTimeout } from 'node:timers/promises';

/** Long enough for the phone to read the answer first, also on a busy machine. */
const ANSWER_FIRST_MS = 40;
/** The relay tells of a new computer or session before that gives its first sign of life. */
const FIRST_SIGN_MS = 40;

/** Nothing that a call brings about is promised to show before its answer. */
export async function afterAnswer(): Promise<void> {
    await setTimeout(ANSWER_FIRST_MS);
}

export async function beforeFirstSign(): Promise<void> {
    await setTimeout(FIRST_SIGN_MS);
}
