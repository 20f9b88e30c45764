import { decodeBase64 } from '@/encryption/base64';
import { parseToken } from '@/sync/engine/lifecycle/accessToken';
import type { Credentials } from '@/sync/relay/credentials';

/** Everything outside that a new token takes, so that a test can play it. */
export interface ReplacementFacilities {
    getCredentials(): Promise<Credentials | null>;
    storeCredentials(credentials: Credentials): Promise<boolean>;
    /** Signs in at the account's own relay, which may know the secret under another account by now. */
    signIn(secret: Uint8Array): Promise<string | undefined>;
    isTaken(token: string): Promise<boolean>;
    /** The open connection goes on with it. */
    adoptToken(token: string): void;
    /** Whether the relay knows nothing of the account any more. */
    tellUnknown(isUnknown: boolean): void;
}

/** Gets the signed-in account another token when its relay refuses the one it has. */
export class TokenReplacement {
    private isOver = false;
    private storing: Promise<unknown> = Promise.resolve();

    constructor(private readonly facilities: ReplacementFacilities) {}

    /** Null when none could be had, or none that helps: then everything stays as it is. */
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
        // A key store that refuses costs the next start a sign-in, and this one nothing.
        this.storing = storeCredentials({ ...held, token });
        return this.adopt(token);
    };

    private async adopt(token: string): Promise<string> {
        await this.storing;
        this.facilities.adoptToken(token);
        return token;
    }

    /** At the logout: afterwards nothing is put into the key store any more. */
    async end(): Promise<void> {
        this.isOver = true;
        await this.storing;
    }
}
