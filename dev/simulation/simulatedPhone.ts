import type { AppLifecycleState } from '@/platform/app/appLifecycle.types';
import { files } from '@/platform/storage/files';
import { Sync } from '@/sync/engine/syncEngine';
import type { Credentials } from '@/sync/relay/credentials';
import { SocketClient } from '@/sync/relay/socket/socketClient';
import { saveSettings, type UnsentMessage } from '@/sync/storage/persistence';
import type { Settings } from '@/sync/storage/settings/settings';
import { createStorage } from '@/sync/storage/storage';
import { idleFacilities } from './idleFacilities';
import type { SimulatedNetwork } from './simulatedNetwork';
import { labelOf, type WrittenMessage } from './writtenMessages';

const PICTURE = { id: 'p', uri: 'file:///cache/picture', size: 3, width: 1, height: 1, mimeType: 'image/png' };

/** A phone that runs the app's whole engine, with methods for what its user does. */
export class SimulatedPhone {
    storage = createStorage();
    sync: Sync;
    /** The messages that the user wrote and the app accepted, in order. */
    readonly written: WrittenMessage[] = [];
    /** The last value that the user gave to each setting. */
    readonly choices: Partial<Settings> = {};
    /** What is stored on the phone and is still there at the next start of the app. */
    readonly kept: { settings: Partial<Settings>; messages: readonly UnsentMessage[] } = { settings: {}, messages: [] };
    private state: AppLifecycleState = 'active';
    private onState: (state: AppLifecycleState) => void = () => {};
    private count = 0;
    private run = 0;

    constructor(
        readonly name: string,
        /** Settings that no other phone changes. */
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
        // All phones of a simulation share this storage, so this one stores its settings just before its app reads
        // them.
        saveSettings(settings, settingsVersion);
        this.storage = createStorage();
        this.run++;
        this.state = 'active';
        this.watch(this);
        this.sync = this.createEngine();
        await this.begin();
    }

    setState(state: AppLifecycleState): void {
        if (state === this.state) return;
        this.state = state;
        this.noteFailures();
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

    async write(sessionId: string, form: 'text' | 'picture' | 'both'): Promise<void> {
        const label = `${this.name} ${++this.count}`;
        const { run, storage, sync } = this;
        await files.write(PICTURE.uri, new Uint8Array(PICTURE.size));
        await sync.sendMessage(sessionId, form === 'picture' ? '' : label, {
            displayText: label,
            attachments: form === 'text' ? [] : [{ ...PICTURE, name: label }],
            isCurrent: () => run === this.run,
            onAccepted: () => {
                const shown = storage.getState().sessionMessages[sessionId]!.messages;
                // If the agent takes no pictures, the text goes without them, and the user has been told.
                const hasPicture = shown.some((message) => message.kind === 'tool-call' && labelOf(message) === label);
                this.written.push({ sessionId, label, run, hasPicture, reasons: new Set(), wasSeenFailed: false });
            },
        });
    }

    /** Notes the reasons that the transcripts show for unsent messages, and which of these the user is looking at. */
    noteFailures(): void {
        const { sessionMessages, currentViewingSessionId } = this.storage.getState();
        for (const written of this.written) {
            const shown = sessionMessages[written.sessionId]?.messages.find(
                (message) => message.kind === 'user-text' && message.displayText === written.label,
            );
            if (shown?.kind !== 'user-text' || !shown.sendError) continue;
            written.reasons.add(shown.sendError);
            written.wasSeenFailed ||= this.state === 'active' && currentViewingSessionId === written.sessionId;
        }
    }

    private createEngine(): Sync {
        const { storage, kept } = this;
        /** Ignores what an app would store after it has ended. */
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
