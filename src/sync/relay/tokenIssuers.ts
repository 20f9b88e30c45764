/**
 * Which relay each token of this run is from. The stored address is gone with the wipe of a logout, while a call may
 * still be about to leave; and another server may be saved between a token's issue and the sign-in with it.
 */
const issuers = new Map<string, string>();

export function noteIssuer(token: string, server: string): void {
    issuers.set(token, server);
}

export function issuerOf(token: string): string | undefined {
    return issuers.get(token);
}
