import { parseToken } from '@/sync/engine/lifecycle/accessToken';
import { decodeAccountSecret } from '@/sync/engine/lifecycle/accountSecret';
import type { Credentials } from '@/sync/relay/credentials';
import { delay, whilePatient } from '@/utils/async/time';
import { withTimeLimit } from '@/utils/async/timeLimit';

/** Everything that signing in and out needs from outside, so that a test can play it. */
export interface AccountFacilities {
    storeCredentials(credentials: Credentials): Promise<boolean>;
    removeCredentials(): Promise<boolean>;
    /** Whether the device holds credentials at this moment. */
    holdsAccount(): Promise<boolean>;
    /** The relay that has just issued this token. */
    issuerOf(token: string): string;
    /** Stores the address of the account's relay until the next wipe. Throws if the device cannot store it. */
    keepServer(server: string): void;
    /** The account's relay. */
    getServerUrl(): string;
    /** Starts the engine, once in a process. For a fresh account it waits for the first settings and profile. */
    startEngine(credentials: Credentials, isFresh: boolean): Promise<void>;
    stopEngine(): Promise<void>;
    /** This phone's push tokens at the relay, with the names that the log uses for them. */
    readonly pushTokens: readonly { name: string; load(): string | null }[];
    unregisterPushToken(
        credentials: Credentials,
        token: string,
        options: { server: string; signal: AbortSignal },
    ): Promise<void>;
    /** From then on the relay is told of no push token of this phone. */
    endPushRegistration(): void;
    /** Deletes everything that the device has stored for the account. */
    wipe(): void;
    /** Lets this tab of the browser store nothing more for an account, not even while it is loaded anew. */
    closeStore(): void;
    /** Unregisters the phone at the push service. Then nothing reaches it, even if the relay still has its token. */
    endPushes(): Promise<void>;
    /** Deletes the account's pictures and voice recordings from the disk, and takes back its notifications. */
    clearShownContent(): Promise<void>;
    trackLogout(): void;
    reload(): Promise<void>;
}

const UNREGISTER_LIMIT_MS = 5_000;
/**
 * How long a sign-in waits for the account's first data. If the relay falls silent by then, the user gets in all the
 * same.
 */
const FIRST_DATA_LIMIT_MS = 10_000;

/** Signs an account in and out. The engine starts only once in a process, so a second sign-in loads the app again. */
export class AccountSession {
    private hasStartedEngine = false;
    private hasAccount = false;

    constructor(private readonly facilities: AccountFacilities) {}

    /** False once a log-out deletes what the device holds. A screen that closes after that must store nothing. */
    get isSignedIn(): boolean {
        return this.hasAccount;
    }

    /** Starts with the stored credentials. They stay stored even if that fails. */
    async restore(credentials: Credentials): Promise<void> {
        await this.startEngine(credentials, false);
        this.hasAccount = true;
    }

    async login(credentials: Credentials): Promise<void> {
        const { issuerOf, keepServer, storeCredentials, reload } = this.facilities;
        if (this.hasAccount) throw new Error('Already signed in');
        // Checked before they are stored: credentials that the engine refuses would make every later start fail.
        decodeAccountSecret(credentials.secret);
        parseToken(credentials.token);
        // Stored before the token, which must never be on the device without the address of its relay.
        keepServer(issuerOf(credentials.token));
        if (!(await storeCredentials(credentials))) throw new Error('Failed to save credentials');
        if (this.hasStartedEngine) {
            await reload();
            // Never resolves, so that the caller stays busy until the app has been reloaded.
            await new Promise<never>(() => {});
        }
        await Promise.race([this.startEngine(credentials, true), delay(FIRST_DATA_LIMIT_MS)]);
        this.hasAccount = true;
    }

    /** Removes everything of the account from the device, and then starts the app again with nobody signed in. */
    async logout(credentials: Credentials | null, showSignedOut: () => void): Promise<void> {
        const { facilities } = this;
        facilities.trackLogout();
        facilities.endPushRegistration();
        const server = facilities.getServerUrl();
        if (credentials) await this.endPushes(credentials, server);
        await facilities.stopEngine();
        this.hasAccount = false;
        facilities.wipe();
        // The key store may refuse to delete the token, or the app may be ended before that. A token that stays must
        // not be sent to another relay.
        this.tryToKeepServer(server);
        const isRemoved = await facilities.removeCredentials();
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
     * Called when another tab of the browser has signed somebody in or out. Whatever this tab still wrote would fall to
     * the account that is there now, and a sign-in here would replace that account.
     */
    async giveWay(): Promise<void> {
        const { closeStore, stopEngine, holdsAccount, wipe, reload } = this.facilities;
        closeStore();
        await stopEngine();
        if (!(await holdsAccount())) wipe();
        await reload();
    }

    private async startEngine(credentials: Credentials, isFresh: boolean): Promise<void> {
        this.hasStartedEngine = true;
        await this.facilities.startEngine(credentials, isFresh);
    }

    /** Logging out must also work on a device that cannot store the address. */
    private tryToKeepServer(server: string): void {
        try {
            this.facilities.keepServer(server);
        } catch (error) {
            console.error('Logout:', error);
        }
    }

    /**
     * Unregisters the phone both at the relay and at the push service. One of the two is enough, and either may be
     * silent.
     */
    private async endPushes(credentials: Credentials, server: string): Promise<void> {
        const { pushTokens, endPushes } = this.facilities;
        if (pushTokens.every(({ load }) => !load())) return;
        const ending = endPushes().catch((error) => console.log('The push service still knows this phone:', error));
        const atRelay = this.unregisterPushTokens(credentials, server);
        await Promise.all([atRelay, Promise.race([ending, delay(UNREGISTER_LIMIT_MS)])]);
    }

    /** Unregisters the push tokens one after the other, at the relay that knows them. */
    private async unregisterPushTokens(credentials: Credentials, server: string): Promise<void> {
        // The app registers its token again at each return, so it may be both known and on its way.
        const tokens = new Map(this.facilities.pushTokens.map(({ name, load }) => [load(), name]));
        for (const [token, name] of tokens) {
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
