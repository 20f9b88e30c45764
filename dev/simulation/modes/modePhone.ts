import type { Session } from '@/sync/records';
import type { Credentials } from '@/sync/relay/credentials';
import type { Dice } from '../dice';
import type { SimulatedNetwork } from '../simulatedNetwork';
import { each, type Kind, type Modes } from './lastWord';
import type { Device, PhoneApp, RunningApp } from './phoneProgram';

/** A phone that runs the app, with methods for what its user does. */
export class ModePhone {
    private running: RunningApp;
    private readonly device: Device;
    private sender: InstanceType<PhoneApp['ComposedSender']>;
    private lastShown: { session?: Session; defaults?: unknown; modes?: Modes } = {};
    /** The `onLeave` callbacks of `send`, by the texts of the messages. */
    private readonly onLeave = new Map<string, () => void>();
    isActive = true;

    constructor(
        readonly name: string,
        private readonly start: (device: Device) => RunningApp,
        private readonly credentials: Credentials,
        readonly network: SimulatedNetwork,
    ) {
        this.device = { kept: new Map(), connect: network.open, fetch: (url, init) => network.fetch(url, init) };
        this.running = start(this.device);
        this.sender = this.createSender();
    }

    get app(): PhoneApp {
        return this.running.app;
    }

    /** The session on the screen. */
    get viewed(): Session | undefined {
        const { sessions, currentViewingSessionId } = this.app.storage.getState();
        return this.isActive && currentViewingSessionId ? sessions[currentViewingSessionId] : undefined;
    }

    begin(): void {
        void this.app.sync.restore(this.credentials);
    }

    /** The system ends the app, and the user opens it again. */
    restart(): void {
        this.network.cut({ mayRecover: false });
        this.network.forgetRequests();
        this.running.end();
        this.running = this.start(this.device);
        this.sender = this.createSender();
        this.isActive = true;
        this.begin();
    }

    setActive(isActive: boolean): void {
        this.isActive = isActive;
        this.running.setState(isActive ? 'active' : 'background');
    }

    look(sessionId: string): void {
        if (!this.app.storage.getState().sessions[sessionId]) return;
        this.app.storage.getState().setCurrentViewingSession(sessionId);
        this.app.sync.onSessionVisible(sessionId);
    }

    /** The modes that the composer shows. A mode that the agent or the model does not have is an empty text. */
    shown(session: Session): Modes {
        const { defaults } = this;
        if (this.lastShown.session !== session || this.lastShown.defaults !== defaults) {
            const modes = this.modesOf(session);
            this.lastShown = { session, defaults, modes: each((kind) => modes[kind]?.key ?? '') };
        }
        return this.lastShown.modes!;
    }

    /** Chooses `wanted` if the composer offers it, otherwise anything that it offers. Returns what was chosen. */
    choose(session: Session, kind: Kind, dice: Dice, wanted?: string): string | undefined {
        const { id } = session;
        const { app } = this;
        const modes = this.modesOf(session);
        if (kind === 'modelMode') {
            const model = dice.any(modes.availableModels);
            if (model) app.sessionSetAgentModes(id, app.resolveModelChange(session, model));
            return model?.key;
        }
        const offered = kind === 'permissionMode' ? modes.availableModes : modes.availableEffortLevels.slice(0, 3);
        const choice = offered.find(({ key }) => key === wanted) ?? dice.any<{ key: string }>(offered);
        if (choice) app.sessionSetAgentModes(id, { [kind]: choice.key });
        return choice?.key;
    }

    type(sessionId: string, text: string): void {
        this.app.saveSessionDraft(sessionId, text);
    }

    /**
     * The message may first have to wait for its agent, and until `onLeave` the user can still choose other modes for
     * it.
     */
    send(sessionId: string, text: string, onLeave: () => void): Promise<void> {
        this.onLeave.set(text, onLeave);
        return this.sender.send({ sessionId, text, images: [], questions: [] });
    }

    /** Presses one of the answers that the request's card offers. */
    answer({ id, metadata }: Session, requestId: string, tool: string, dice: Dice) {
        const offered = { toolName: tool, toolInput: {}, flavor: metadata?.flavor };
        const answer = dice.any(this.app.getPermissionAnswers(offered))!;
        this.app.answerPermission(id, requestId, answer).catch(() => {});
        return answer.sent;
    }

    /** Copies the session with its conversation. Returns the copy's id once the phone has loaded the copy. */
    async fork(session: Session): Promise<string> {
        return this.untilKnown(await this.app.forkSession(session));
    }

    /** Resumes an ended session. Returns the id of the session in which its agent continues. */
    async resume(session: Session): Promise<string | undefined> {
        const id = await this.app.resumeSession(session);
        return id === null ? undefined : this.untilKnown(id);
    }

    /** Starts a session with its first message, as the form for new sessions does. */
    async startSession(harness: string, modes: Modes, text: string): Promise<string | undefined> {
        const { app } = this;
        const machine = app.storage.getState().machines.m1;
        if (!machine) return undefined;
        const place = { directory: '/home/ada/app', worktree: app.NO_WORKTREE, worktreeMachine: null, target: null };
        const firstMessage = { text, attachments: [] };
        const plan = { ...place, harness, machine, kez: null, modes, firstMessage, signature: text };
        let opened: string | undefined;
        const order = {
            plan,
            startedDraft: new app.StartedDraft({ input: text }),
            openSession: (id: string) => {
                opened = id;
            },
            entersEarly: false,
            isChat: false,
        };
        const view = { showPhase: () => {}, alert: () => {}, confirmNewFolder: async () => true };
        await new app.SessionStart(order, view).run();
        return opened;
    }

    private async untilKnown(id: string): Promise<string> {
        while (!this.app.storage.getState().sessions[id]) await new Promise((resolve) => setTimeout(resolve, 100));
        return id;
    }

    private modesOf(session: Session) {
        return this.app.resolveComposerModes(session, this.defaults);
    }

    private get defaults() {
        return this.app.storage.getState().settings.agentDefaultOverrides;
    }

    private createSender() {
        const { app } = this;
        return new app.ComposedSender({
            readSession: (id) => app.storage.getState().sessions[id],
            replaceDraft: (id, text) => {
                const isShared = app.storage.getState().sessions[id]?.metadata?.kezMetadataVersion !== undefined;
                if (text === '' && isShared) app.kezComposerClear(id);
                else app.saveSessionDraft(id, text);
            },
            removeImage: () => {},
            followImages: () => () => {},
            sendMessage: (id, text, options) =>
                app.sync.sendMessage(id, text, {
                    ...options,
                    onAccepted: () => {
                        this.onLeave.get(text)?.();
                        options.onAccepted?.();
                    },
                }),
            cancelCommunication: async () => {},
        });
    }
}
