/**
 * Tokens that the relay no longer takes, and what came in their place. Whoever was handed the old one, and tries again,
 * goes on with the new one.
 */
const successors = new Map<string, string>();

/** Asks for another token of the same account. Null when there is none. */
type Renew = (refused: string) => Promise<string | null>;

/** The account's keys stand above this room, so they offer themselves. */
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

/** What to use after the relay has refused this token: asked for once for all, and not again at once. */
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
