import { decodeBase64 } from '@/encryption/base64';
import { parseToken } from '@/sync/engine/lifecycle/accessToken';
import type { Credentials } from '@/sync/relay/credentials';

/** Everything that getting a new token needs from outside, so that a test can play it. */
export interface ReplacementFacilities {
    getCredentials(): Promise<Credentials | null>;
    storeCredentials(credentials: Credentials): Promise<boolean>;
    /** Signs in at the account's own relay, which may know the secret under another account by now. */
    signIn(secret: Uint8Array): Promise<string | undefined>;
    isTaken(token: string): Promise<boolean>;
    /** Lets the open connection go on with the new token. */
    adoptToken(token: string): void;
    /** Notes whether the relay no longer knows the account. */
    tellUnknown(isUnknown: boolean): void;
}

/** Gets a new token for the signed-in account when its relay refuses the old one. */
export class TokenReplacement {
    private isOver = false;
    private storing: Promise<unknown> = Promise.resolve();

    constructor(private readonly facilities: ReplacementFacilities) {}

    /**
     * Resolves to the new token, or to null if there is none that the relay accepts for this account. Then the old one
     * stays.
     */
    replace = async (refused: string): Promise<string | null> => {
        const { getCredentials, signIn, isTaken, storeCredentials, tellUnknown } = this.facilities;
        const held = await getCredentials();
        if (!held || parseToken(held.token) !== parseToken(refused)) return null;
        // Another tab of the browser may have renewed the token while this one slept.
        if (held.token !== refused && (await isTaken(held.token))) {
            tellUnknown(false);
            return this.isOver ? null : this.adopt(held.token);
        }
        const token = await signIn(decodeBase64(held.secret, 'base64url'));
        if (!token || token === refused) return null;
        const isUnknown = parseToken(token) !== parseToken(refused);
        tellUnknown(isUnknown);
        if (isUnknown || !(await isTaken(token)) || this.isOver) return null;
        // If the key store refuses the token, only the next start of the app has to get another one.
        this.storing = storeCredentials({ ...held, token });
        return this.adopt(token);
    };

    private async adopt(token: string): Promise<string> {
        await this.storing;
        this.facilities.adoptToken(token);
        return token;
    }

    /** Call it at the logout. Afterwards nothing is written to the key store any more. */
    async end(): Promise<void> {
        this.isOver = true;
        await this.storing;
    }
}
