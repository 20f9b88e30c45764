import type { AppLifecycleState } from '@/platform/appLifecycle.types';
import { Sync } from '@/sync/engine/syncEngine';
import type { Credentials } from '@/sync/relay/credentials';
import { SocketClient } from '@/sync/relay/socketClient';
import { saveSettings, type UnsentMessage } from '@/sync/storage/persistence';
import type { Settings } from '@/sync/storage/settings/settings';
import { createStorage } from '@/sync/storage/storage';
import { idleFacilities } from './idleFacilities';
import type { SimulatedNetwork } from './simulatedNetwork';

/** The whole engine on a phone of its own, with a hand that uses it. */
export class SimulatedPhone {
    storage = createStorage();
    sync: Sync;
    /** What the user wrote and the phone took, by session. */
    readonly written: { sessionId: string; text: string }[] = [];
    /** The last value that the user gave to each setting. */
    readonly choices: Partial<Settings> = {};
    /** What outlives the app. */
    readonly kept: { settings: Partial<Settings>; messages: readonly UnsentMessage[] } = { settings: {}, messages: [] };
    private state: AppLifecycleState = 'active';
    private onState: (state: AppLifecycleState) => void = () => {};
    private count = 0;

    constructor(
        readonly name: string,
        /** Changed on this phone only. */
        readonly ownSettings: readonly (keyof Settings)[],
        private readonly credentials: Credentials,
        readonly network: SimulatedNetwork,
        /** Called for each start of the app, before anything happens in it. */
        private readonly watch: (phone: SimulatedPhone) => void,
    ) {
        watch(this);
        this.sync = this.createEngine();
    }

    get token(): string {
        return this.credentials.token;
    }

    get sessionIds(): string[] {
        return Object.keys(this.storage.getState().sessions);
    }

    begin(): Promise<void> {
        return this.sync.restore(this.credentials);
    }

    /** The system ends the app, and the user opens it again. */
    async restart(): Promise<void> {
        const { settings, settingsVersion } = this.storage.getState();
        this.network.forgetRequests();
        this.sync.close();
        // The phones of a simulation share one place for this.
        saveSettings(settings, settingsVersion);
        this.storage = createStorage();
        this.state = 'active';
        this.watch(this);
        this.sync = this.createEngine();
        await this.begin();
    }

    setState(state: AppLifecycleState): void {
        if (state === this.state) return;
        this.state = state;
        this.onState(state);
    }

    choose(changes: Partial<Settings>): void {
        Object.assign(this.choices, changes);
        this.sync.applySettings(changes);
    }

    look(sessionId: string | null): void {
        this.storage.getState().setCurrentViewingSession(sessionId);
        if (sessionId) this.sync.onSessionVisible(sessionId);
    }

    async write(sessionId: string): Promise<void> {
        const text = `${this.name} ${++this.count}`;
        await this.sync.sendMessage(sessionId, text, { onAccepted: () => this.written.push({ sessionId, text }) });
    }

    private createEngine(): Sync {
        const { storage, kept } = this;
        /** An app that has ended writes no more. */
        const keep = (changes: Partial<typeof kept>) => {
            if (storage === this.storage) Object.assign(kept, changes);
        };
        return new Sync({
            ...idleFacilities(storage),
            socket: new SocketClient({ open: this.network.open }),
            lifecycle: {
                current: () => this.state,
                subscribe: (listener) => {
                    this.onState = listener;
                    return () => {};
                },
            },
            unsentStore: { load: () => kept.messages, save: (messages) => keep({ messages }) },
            pendingSettings: { load: () => kept.settings, save: (settings) => keep({ settings }) },
        });
    }
}
