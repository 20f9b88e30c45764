import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Harness } from '@/constants/harnesses';
import { random } from '@/platform/cryptography/random';
import type { MachineMetadata, Metadata } from '@/wire/metadata';
import type { Account } from '../relay/accountContext';
import type { AccountListener } from '../relay/relayTypes';
import type { Relay } from '../relay/startRelay';
import type { AccountKeys, RecordSeal } from './accountKeys';
import type { TranscriptRecord } from './agent/dialect';
import { answerCall } from './calls/answerCall';
import { machineCalls } from './calls/machineCalls';
import { sessionCalls } from './calls/sessionCalls';
import { changeAsAnotherClient } from './conflicts';
import { Conversations } from './conversations';
import { Transcriber } from './facilities/transcriber';
import { VoiceConfig } from './facilities/voiceConfig';
import { VoiceGate } from './facilities/voiceGate';
import { LaunchPlans } from './launchPlans';
import { Machine, type MachineKind } from './machine';
import { afterAnswer, beforeFirstSign } from './manners';
import { Pace, type PaceOptions } from './pace';
import { Places } from './places';
import { RecordFaults } from './recordFaults';
import { type KezLayout, THIS_LAYOUT } from './records/kezLayouts';
import { commandLineMachineMetadata, kezMachineMetadata } from './records/machineMetadata';
import { newSessionMetadata } from './records/sessionMetadata';
import { createDirtyRepository } from './scratch/repository';
import { ScratchArea } from './scratch/scratchArea';
import { Session } from './session';
import { announce, reportUsage } from './sessionNews';
import { SessionRecord } from './sessionRecord';

export interface ComputerOptions extends PaceOptions {
    relay: Relay;
    /** One line for each thing worth telling a person. Never holds keys or content. */
    log?: (line: string) => void;
    /** Called when the computer has joined an account, but not when it is paired with the same account again. */
    onJoined?: (computer: Computer) => Promise<unknown>;
}

export interface SessionStart {
    /** If missing, the relay chooses an id. */
    id?: string;
    harness?: Harness;
    /** Absolute, or relative to the home folder. */
    path?: string;
    /** The session's name in the lists. If missing, the agent names the session after the first request. */
    title?: string;
    metadata?: Partial<Metadata>;
    /** The agent's own id of the conversation that continues in this session. */
    conversationId?: string;
    /** The earlier records of that conversation. */
    transcript?: TranscriptRecord[];
    /**
     * When the session began, if that was in the past. Its agent is then active at once, without a wait for its first
     * sign of life.
     */
    createdAt?: number;
    /** False for a session whose agent has ended. It answers again after a resume. */
    active?: boolean;
    /** If missing, the session gets a new key. */
    seal?: RecordSeal;
}

interface Membership {
    account: Account;
    keys: AccountKeys;
    stop: () => void;
}

/**
 * A person's computer. Its disk is a scratch area, its daemons are paired with one account, and its agents are
 * scripted.
 */
export class Computer {
    readonly relay: Relay;
    readonly pace: Pace;
    readonly scratch = new ScratchArea();
    readonly recordFaults = new RecordFaults();
    readonly transcriber = new Transcriber();
    readonly gate = new VoiceGate();
    readonly config = new VoiceConfig();
    readonly launches = new LaunchPlans();
    readonly places = new Places(this);
    readonly conversations = new Conversations(this);
    readonly machines = new Map<MachineKind, Machine>();
    readonly sessions = new Map<string, Session>();
    readonly log: (line: string) => void;
    /** A phone's command that prints more than this fails, as in Node's `exec` unless somebody has raised its limit. */
    mostPrintedBytes = 1024 * 1024;
    /**
     * How Kez writes its records, which differs if Kez is older or newer than the app. Holds for new sessions and
     * machines.
     */
    kezLayout: KezLayout = THIS_LAYOUT;

    private readonly onJoined: ComputerOptions['onJoined'];
    private membership: Membership | null = null;
    private chosen: Session | null = null;
    /**
     * The ids of this computer's machines in the account. A machine that was removed gets its id again when it returns.
     */
    private readonly machineIds = new Map<MachineKind, string>();
    /** Sessions that are still starting, though their ids were already given out. To stop one, wait for its start. */
    private readonly promised = new Map<string, Promise<unknown>>();
    /** Sessions whose agents ran when the computer went offline. They continue when it is online again. */
    private asleep: Session[] = [];

    private constructor({ relay, log = () => {}, onJoined, ...pace }: ComputerOptions) {
        this.relay = relay;
        this.log = log;
        this.onJoined = onJoined;
        this.pace = new Pace(pace);
    }

    static async start(options: ComputerOptions): Promise<Computer> {
        const computer = new Computer(options);
        await createDirtyRepository(computer.scratch, 'app').catch((error) => {
            if (computer.scratch.hasGit) throw error;
            computer.log('There is no usable git here: the projects of the simulated computer are plain folders.');
        });
        mkdirSync(join(computer.scratch.home, 'notes'));
        return computer;
    }

    /** The relay takes no more at once. Base64 makes the content longer by a third, and again the sealed answer. */
    get mostFileBytes(): number {
        return Math.floor((this.relay.mostEventBytes * 9) / 16) - 1_000;
    }

    get paired(): boolean {
        return this.membership !== null;
    }

    get account(): Account {
        return this.requireMembership().account;
    }

    get keys(): AccountKeys {
        return this.requireMembership().keys;
    }

    /** The daemon of the command line, or that of Kez if there is no other. */
    get machine(): Machine {
        this.requireMembership();
        const machine = this.machines.get('commandLine') ?? this.machines.get('kez');
        if (!machine) throw new Error('This computer has no machine any more: "machine add" brings it back');
        return machine;
    }

    private requireMembership(): Membership {
        if (!this.membership) throw new Error('Not paired yet: "pair" gives a link');
        return this.membership;
    }

    /** Joins an account; a computer that was in another one leaves it first. */
    async join(account: Account, keys: AccountKeys): Promise<void> {
        if (this.membership?.account.id === account.id) {
            // Paired again with the same account. The new keys may lack the account secret, which must not be
            // forgotten.
            if (keys.knowsSecret) this.membership.keys = keys;
            await this.addMachine('commandLine');
            return;
        }
        this.leave();
        const stops = [account.listen(this.listener()), this.relay.faults.onConflict(changeAsAnotherClient(this))];
        this.membership = { account, keys, stop: () => stops.forEach((stop) => void stop()) };
        await this.addMachine('commandLine');
        await this.onJoined?.(this);
    }

    leave(): void {
        this.membership?.stop();
        for (const session of this.sessions.values()) session.die();
        for (const machine of this.machines.values()) machine.goOffline();
        this.sessions.clear();
        this.machines.clear();
        this.machineIds.clear();
        this.membership = null;
        this.chosen = null;
    }

    /** Registers a machine with a new key. If the account had it before, it keeps its id. */
    async addMachine(kind: MachineKind, metadata?: MachineMetadata): Promise<Machine> {
        const id = this.machineIds.get(kind) ?? random.uuid();
        this.machineIds.set(kind, id);
        const machine = new Machine(id, kind, this.keys.newSeal(), this.account.machines);
        const { home } = this.scratch;
        await machine.register(
            metadata ??
                (kind === 'kez'
                    ? this.kezLayout.machine(kezMachineMetadata(home, this.machine.id))
                    : commandLineMachineMetadata(home)),
        );
        this.machines.set(kind, machine);
        await beforeFirstSign();
        // The computer may have left the account meanwhile.
        if (this.machines.get(kind) === machine) this.connectMachine(machine);
        return machine;
    }

    /** From now on no call is answered, and no agent works. */
    goOffline(): void {
        for (const machine of this.machines.values()) machine.goOffline();
        const awake = [...this.sessions.values()].filter((session) => !session.isOver);
        for (const session of awake) session.die();
        this.asleep.push(...awake);
    }

    /** The agents continue a moment after their computer, and first answer what was written to them meanwhile. */
    async goOnline(): Promise<void> {
        for (const machine of this.machines.values()) this.connectMachine(machine);
        await beforeFirstSign();
        // The computer may be offline again.
        if (![...this.machines.values()].some(({ online }) => online)) return;
        await Promise.all(this.asleep.splice(0).map((session) => session.revive()));
    }

    /**
     * The computer starts anew and forgets its sessions. To resume one, a phone has to send what it knows of the
     * session.
     */
    async restart(): Promise<void> {
        this.goOffline();
        this.asleep = [];
        this.sessions.clear();
        this.gate.close();
        await this.goOnline();
    }

    private connectMachine(machine: Machine): void {
        machine.connect((name, params) =>
            answerCall(machineCalls, { computer: this, machine }, { id: machine.id, seal: machine.seal, name, params }),
        );
    }

    /** Does the work that a call has asked for, but only after the caller has the answer. */
    afterAnswer(work: () => Promise<unknown>): Promise<void> {
        const { membership } = this;
        return afterAnswer()
            .then(async () => void (this.membership === membership && (await work())))
            .catch((error) => this.log(`The computer failed after its answer: ${error}`));
    }

    /** Returns the id of a session at once, and starts the session shortly after that. */
    promiseSession(start: SessionStart): string {
        const id = random.uuid();
        const started = this.afterAnswer(() => this.startSession({ ...start, id }));
        this.promised.set(id, started);
        void started.then(() => this.promised.delete(id));
        return id;
    }

    /** Ends a session's agent, even if the session is still starting. */
    async stopSession(id: string): Promise<void> {
        await this.promised.get(id);
        const session = this.sessions.get(id);
        if (session && !session.isOver) await session.end('app');
    }

    /** Creates the session and connects its agent, which says nothing by itself. */
    async startSession(start: SessionStart = {}): Promise<Session> {
        const { harness = 'claude', path = 'app', conversationId = random.uuid(), title, createdAt } = start;
        const { active = true } = start;
        const machine = (harness === 'kez' && this.machines.get('kez')) || this.machine;
        const folder = this.scratch.asWritten(path);
        const plan = {
            harness,
            path: folder,
            homeDir: this.scratch.home,
            machineId: machine.id,
            conversationId,
            extra: { ...(title && { summary: { text: title, updatedAt: this.pace.now() } }), ...start.metadata },
        };
        const current = newSessionMetadata(plan);
        const metadata = harness === 'kez' ? this.kezLayout.session(current) : current;
        const projectId = harness === 'kez' ? await this.places.projectOf(folder) : undefined;
        const { seal = this.keys.newSeal() } = start;
        const record = await SessionRecord.create(this.account.sessions, this.recordFaults, seal, metadata, {
            id: start.id,
            createdAt,
            active: active && createdAt !== undefined,
            projectId,
        });
        const earlier = start.transcript ?? this.conversations.recordsOf(start.conversationId);
        if (earlier.length > 0) await record.append(earlier);
        const session = this.connectSession(record, harness, folder, machine, metadata);
        session.isOver = !active;
        if (active && createdAt === undefined) await beforeFirstSign();
        if (active && !session.isOver) session.arrive();
        return session;
    }

    /** Takes over a session whose process this computer has forgotten. */
    async adoptSession(id: string, seal: RecordSeal, metadata: Metadata, harness: Harness): Promise<Session | null> {
        const record = await SessionRecord.adopt(this.account.sessions, this.recordFaults, seal, id);
        if (!record) return null;
        const machine = (harness === 'kez' && this.machines.get('kez')) || this.machine;
        const session = this.connectSession(record, harness, this.scratch.asWritten(metadata.path), machine, metadata);
        // The session has no running agent yet, so this only fills its inbox.
        await session.receive(await record.unanswered());
        return session;
    }

    /** The session to which commands apply: the one that was chosen or started last. Starts one if there is none. */
    async session(): Promise<Session> {
        if (this.chosen?.record.exists && this.chosen.running) return this.chosen;
        return this.startSession();
    }

    /**
     * A session for a new turn. If the usual one is at work, starts another: a turn that waits for the user would block
     * the new one for ever.
     */
    async idleSession(): Promise<Session> {
        const session = await this.session();
        return session.working ? this.startSession({ harness: session.harness, path: session.path }) : session;
    }

    choose(session: Session): void {
        this.chosen = session;
    }

    async close(): Promise<void> {
        this.leave();
        this.gate.close();
        this.scratch.close();
    }

    private connectSession(
        record: SessionRecord,
        harness: Harness,
        path: string,
        machine: Machine,
        metadata: Metadata,
    ): Session {
        const { pace, scratch, log, account } = this;
        const session: Session = new Session({
            record,
            harness,
            path,
            machineId: machine.id,
            pace,
            scratch,
            announce: (kind) => announce(account, record.id, kind),
            reportUsage: (model, usage) => reportUsage(account, record.id, model, usage),
            log,
        });
        session.adoptModes(metadata);
        session.connect(() =>
            this.account.sessions.serve(record.id, (name, params) =>
                answerCall(
                    sessionCalls,
                    { computer: this, session },
                    { id: record.id, seal: record.seal, name, params },
                ),
            ),
        );
        this.sessions.set(record.id, session);
        this.chosen = session;
        return session;
    }

    private listener(): AccountListener {
        const guard = (work: Promise<unknown> | undefined) => {
            work?.catch((error) => this.log(`The computer could not follow: ${error}`));
        };
        return {
            messagesPosted: (id, messages) => guard(this.sessions.get(id)?.receive(messages)),
            sessionMetadataWritten: ({ id }) => {
                const session = this.sessions.get(id);
                guard(session?.record.metadata().then((metadata) => session.adoptModes(metadata)));
            },
            sessionArchived: (id) => guard(this.sessions.get(id)?.end('app')),
            sessionDeleted: (id) => {
                this.sessions.get(id)?.die();
                this.sessions.delete(id);
            },
            machineDeleted: (id) => {
                for (const [kind, machine] of this.machines) if (machine.id === id) this.machines.delete(kind);
            },
        };
    }
}
