/**
 * The relay that has issued each token since the app's start. The stored address is not enough: a logout wipes it while
 * a call may still be about to leave, and another server may be chosen between a token's issue and the sign-in with it.
 */
const issuers = new Map<string, string>();

export function noteIssuer(token: string, server: string): void {
    issuers.set(token, server);
}

export function issuerOf(token: string): string | undefined {
    return issuers.get(token);
}
