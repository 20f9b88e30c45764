import { setTimeout } from 'node:timers/promises';

/** Long enough for the phone to read the answer first, also on a busy machine. */
const ANSWER_FIRST_MS = 40;
/** How long after its registration a computer or session gives its first sign of life. */
const FIRST_SIGN_MS = 40;

/**
 * Waits until the caller has the answer. The app must not rely on seeing the effects of a call earlier than its answer.
 */
export async function afterAnswer(): Promise<void> {
    await setTimeout(ANSWER_FIRST_MS);
}

export async function beforeFirstSign(): Promise<void> {
    await setTimeout(FIRST_SIGN_MS);
}
