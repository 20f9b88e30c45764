/**
 * Tokens that the relay no longer accepts, each with the token that has replaced it. So callers that still hold an old
 * token can go on with the new one.
 */
const successors = new Map<string, string>();

/** Asks for another token of the same account. Null when there is none. */
type Renew = (refused: string) => Promise<string | null>;

/** Set from outside: a new token needs the account's keys, which this room may not import. */
let renew: Renew = async () => null;
let running: Promise<string | null> | null = null;
let pausedUntil = 0;

const PAUSE_MS = 60_000;

export function renewTokensWith(given: Renew): void {
    renew = given;
    pausedUntil = 0;
}

export function currentToken(token: string): string {
    return successors.get(token) ?? token;
}

/**
 * The token to use after the relay has refused this one, or null if there is none. A new token is asked for once for
 * all callers, and then not again for a minute.
 */
export async function tokenAfterRefusal(refused: string): Promise<string | null> {
    const known = currentToken(refused);
    if (known !== refused) return known;
    if (!running) {
        if (Date.now() < pausedUntil) return null;
        running = replace(refused).finally(() => {
            running = null;
            pausedUntil = Date.now() + PAUSE_MS;
        });
    }
    return running;
}

async function replace(refused: string): Promise<string | null> {
    const token = await renew(refused).catch((error) => {
        console.log(`No new token: ${error instanceof Error ? error.name : 'failed'}`);
        return null;
    });
    if (!token) return null;
    for (const [old, successor] of successors) if (successor === refused) successors.set(old, token);
    successors.set(refused, token);
    successors.delete(token);
    return token;
}
