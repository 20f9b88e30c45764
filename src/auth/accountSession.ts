import { parseToken } from '@/sync/engine/lifecycle/accessToken';
import { decodeAccountSecret } from '@/sync/engine/lifecycle/accountSecret';
import type { Credentials } from '@/sync/relay/credentials';
import { delay, whilePatient } from '@/utils/async/time';
import { withTimeLimit } from '@/utils/async/timeLimit';

/** Everything outside that signing in and out uses, so that a test can play it. */
export interface AccountFacilities {
    storeCredentials(credentials: Credentials): Promise<boolean>;
    removeCredentials(): Promise<boolean>;
    /** Whether the device holds credentials at this moment. */
    holdsAccount(): Promise<boolean>;
    /** The relay that has just issued this token. */
    issuerOf(token: string): string;
    /** From now on the account's relay, until the wipe. Fails where the device cannot keep it. */
    keepServer(server: string): void;
    /** The account's relay. */
    getServerUrl(): string;
    /** Starts the engine, once in a process. For a fresh account it waits for the first settings and profile. */
    startEngine(credentials: Credentials, isFresh: boolean): Promise<void>;
    stopEngine(): Promise<void>;
    /** The registrations of this phone at the relay, by the name that the log gives them. */
    readonly pushTokens: readonly { name: string; load(): string | null }[];
    unregisterPushToken(
        credentials: Credentials,
        token: string,
        options: { server: string; signal: AbortSignal },
    ): Promise<void>;
    forgetPushRegistration(): void;
    /** Removes everything that the device keeps of the account. */
    wipe(): void;
    /** Takes the phone off the push service's list, so that nothing reaches it, whatever the relay still holds. */
    endPushes(): Promise<void>;
    /** Takes the pictures and voices of the account off the disk. */
    clearShownContent(): Promise<void>;
    trackLogout(): void;
    reload(): Promise<void>;
}

const UNREGISTER_LIMIT_MS = 5_000;
/** A relay that went silent after the sign-in keeps nobody out of an account that is theirs. */
const FIRST_DATA_LIMIT_MS = 10_000;

/** Signs an account in and out. The engine starts once in a process, so a second sign-in takes a new start of the app. */
export class AccountSession {
    private hasStartedEngine = false;
    private isSignedIn = false;

    constructor(private readonly facilities: AccountFacilities) {}

    /** Goes on with the credentials that the device holds, which stay there whatever happens. */
    async restore(credentials: Credentials): Promise<void> {
        await this.startEngine(credentials, false);
        this.isSignedIn = true;
    }

    async login(credentials: Credentials): Promise<void> {
        const { issuerOf, keepServer, storeCredentials, reload } = this.facilities;
        if (this.isSignedIn) throw new Error('Already signed in');
        // What the engine would refuse would keep it from starting ever after.
        decodeAccountSecret(credentials.secret);
        parseToken(credentials.token);
        // Ahead of the token, which must never rest on the device without it.
        keepServer(issuerOf(credentials.token));
        if (!(await storeCredentials(credentials))) throw new Error('Failed to save credentials');
        if (this.hasStartedEngine) {
            await reload();
            // Whoever waits stays busy until the app is gone.
            await new Promise<never>(() => {});
        }
        await Promise.race([this.startEngine(credentials, true), delay(FIRST_DATA_LIMIT_MS)]);
        this.isSignedIn = true;
    }

    /** Leaves nothing of the account on the device. Ends by starting the app again, with nobody signed in. */
    async logout(credentials: Credentials | null, showSignedOut: () => void): Promise<void> {
        const { facilities } = this;
        facilities.trackLogout();
        const server = facilities.getServerUrl();
        if (credentials) await this.endPushes(credentials, server);
        facilities.forgetPushRegistration();
        await facilities.stopEngine();
        facilities.wipe();
        // The key store may refuse, or the app be ended meanwhile: a token that stays must not go to another relay.
        this.tryToKeepServer(server);
        const isRemoved = await facilities.removeCredentials();
        this.isSignedIn = false;
        showSignedOut();
        await whilePatient(facilities.clearShownContent());
        // An answer that was on its way may have been saved meanwhile.
        facilities.wipe();
        if (!isRemoved) this.tryToKeepServer(server);
        try {
            await facilities.reload();
        } catch (error) {
            console.log('Reload failed (expected in dev mode):', error);
        }
    }

    /**
     * Another tab of the browser has signed somebody in or out. What this one went on to write would fall to whoever is
     * there now, and a sign-in here would take the place of theirs.
     */
    async giveWay(): Promise<void> {
        const { stopEngine, holdsAccount, wipe, reload } = this.facilities;
        await stopEngine();
        if (!(await holdsAccount())) wipe();
        await reload();
    }

    private async startEngine(credentials: Credentials, isFresh: boolean): Promise<void> {
        this.hasStartedEngine = true;
        await this.facilities.startEngine(credentials, isFresh);
    }

    /** A device that cannot keep it must still get rid of the account. */
    private tryToKeepServer(server: string): void {
        try {
            this.facilities.keepServer(server);
        } catch (error) {
            console.error('Logout:', error);
        }
    }

    /** Either end of the push service is enough, and one of them may be silent. */
    private async endPushes(credentials: Credentials, server: string): Promise<void> {
        const { pushTokens, endPushes } = this.facilities;
        if (pushTokens.every(({ load }) => !load())) return;
        const ending = endPushes().catch((error) => console.log('The push service still knows this phone:', error));
        const atRelay = this.unregisterPushTokens(credentials, server);
        await Promise.all([atRelay, Promise.race([ending, delay(UNREGISTER_LIMIT_MS)])]);
    }

    /** One after the other, at the relay that knows them. */
    private async unregisterPushTokens(credentials: Credentials, server: string): Promise<void> {
        for (const { name, load } of this.facilities.pushTokens) {
            const token = load();
            if (!token) continue;
            try {
                await withTimeLimit(UNREGISTER_LIMIT_MS, (signal) =>
                    this.facilities.unregisterPushToken(credentials, token, { server, signal }),
                );
            } catch (error) {
                console.log(`Failed to unregister ${name} during logout:`, error);
            }
        }
    }
}
