/*
 * Plays one seeded course of random events in virtual time and collects the faults found on the
 * way. A `ModeCourse` joins a simulated relay, two phones, a computer and the agents. Whatever the
 * phones and agents do is reported to one `ModeJudge`, which keeps its own account of the modes to
 * expect and checks messages and composers against it. Random steps come first, then a phase with
 * one phone in a pocket, then a quiet end in which both phones are compared. Randomness comes from
 * dice derived from the seed, and events run on while later steps begin, so the order of draws and
 * of calls matters.
 */
import type { Harness } from '@/constants/harnesses';
import { encodeBase64 } from '@/encryption/base64';
import type { Encryption } from '@/encryption/encryption';
import { sodium } from '@/platform/cryptography/sodium';
import { RecordSeal } from '../../computer/accountKeys';
import type { TranscriptRecord } from '../../computer/agent/dialect';
import type { Account } from '../../relay/accountContext';
import type { StoredMessage } from '../../relay/relayTypes';
import { Dice } from '../dice';
import { SimulatedNetwork } from '../simulatedNetwork';
import { SimulatedRelay } from '../simulatedRelay';
import { ACCOUNT_SECRET, onStage } from '../stage';
import type { VirtualTime } from '../virtualTime';
import { each, KINDS, type Kind, type Modes, type WrittenModes } from './lastWord';
import { type AgentManner, ModeAgent } from './modeAgent';
import { ModeComputer } from './modeComputer';
import { ModeJudge } from './modeJudge';
import { ModePhone } from './modePhone';
import { loadPhoneProgram } from './phoneProgram';

/**
 * A course begins with one session of each of these. `satisfies` keeps the literal names, so that
 * `USUAL` must have an entry for each of them.
 */
const HARNESSES = ['claude', 'codex', 'agy', 'kez'] as const satisfies Harness[];

/** The modes of a session for which nobody has chosen any. */
const USUAL: Record<(typeof HARNESSES)[number], Modes> = {
    claude: { permissionMode: 'auto', modelMode: 'claude-opus-5', effortLevel: 'medium' },
    codex: { permissionMode: 'auto', modelMode: 'gpt-5.6-sol', effortLevel: 'medium' },
    agy: { permissionMode: 'default', modelMode: 'Gemini 3.8 Flash', effortLevel: 'medium' },
    kez: { permissionMode: 'auto', modelMode: 'acme:m-large', effortLevel: 'medium' },
};

/**
 * The user's own defaults, which replace those of `USUAL` in some courses: as the settings store them, and as a
 * composer shows them.
 */
const DEFAULTS = {
    stored: { claude: { permissionMode: 'dontAsk' }, codex: { permissionMode: 'read-only', effortLevel: 'low' } },
    shown: { claude: { permissionMode: 'acceptEdits' }, codex: { permissionMode: 'read-only', effortLevel: 'low' } },
};

/**
 * Steps are numbered from 0 to 149, and these are the numbers that `leftOut` may hold.
 */
export const STEPS = 150;
/** How many times the user acts while one of the phones lies in a pocket. */
const POCKET_MOMENTS = 25;
/**
 * Limits forks and sessions started from the form. A resume may still go beyond it when it
 * continues in a new session.
 */
const MOST_SESSIONS = 8;
/** After this time a phone has resumed an agent, or given up. */
const RESUME_MS = 20_000;

/**
 * What a course returns. It is filled while the course runs, and a course without faults has an
 * empty `faults`.
 */
export interface CourseResult {
    /**
     * Counts the messages that reached the relay, not the attempts to send one.
     */
    messages: number;
    faults: string[];
    /** What happened, in order. */
    events: string[];
}

/**
 * Two phones of one person work with four agents over bad connections. Each message must be sent in the modes that its
 * composer showed, and each composer must show the modes that were set last, by whoever it was. Steps in `leftOut` are
 * skipped.
 */
export async function simulateModes(seed: number, leftOut: ReadonlySet<number> = new Set()): Promise<CourseResult> {
    const start = await loadPhoneProgram();
    return onStage(seed, async (encryption, _dice, time) => {
        const course = new ModeCourse(encryption, seed, time, start);
        try {
            await course.begin();
            for (let step = 0; step < STEPS; step++) {
                // The dice are made from the step's number, so step 7 draws the same values
                // whether or not step 6 was left out.
                if (!leftOut.has(step)) await course.step(diceOf(seed, `step ${step}`));
            }
            await course.leaveOneInPocket();
            await course.calmDown();
            return course.result;
        } finally {
            // Runs after an exception too, so that the apps of both phones are closed in any case.
            course.end();
        }
    });
}

/**
 * Each step, phone and session has its own dice, so that leaving out one step changes the others as little as possible.
 */
function diceOf(seed: number, whose: string): Dice {
    // Mixes the letters into the seed one by one, with `Math.imul` keeping each product within 32
    // bits. For seed 1 and the name "a" this gives 7919 * 31 + 97 = 245586. Changing a name
    // changes all that its dice decide.
    return new Dice([...whose].reduce((sum, letter) => Math.imul(sum, 31) + letter.charCodeAt(0), seed * 7_919));
}

/**
 * Holds the world of one course. The caller runs `begin` first, then the steps, `leaveOneInPocket`
 * and `calmDown`, and finally `end`.
 */
class ModeCourse {
    readonly result: CourseResult = { messages: 0, faults: [], events: [] };
    private readonly account: Account;
    private readonly seal: RecordSeal;
    private readonly phones: ModePhone[];
    /**
     * Agents by session id. None is removed, so an agent that has ended can still be found and
     * resumed.
     */
    private readonly agents = new Map<string, ModeAgent>();
    /** Names of the sessions for the log, such as "claude" and "claude2", by session id. */
    private readonly names = new Map<string, string>();
    private readonly judge: ModeJudge;
    /**
     * All agents share this one object. A change to it also affects agents that are already
     * running, which `leaveOneInPocket` relies on.
     */
    private readonly manner: AgentManner;
    private readonly hasDefaults: boolean;
    /**
     * Milliseconds between two breaks of both lines, or 0 for a course without such regular
     * breaks.
     */
    private readonly breaksEvery: number;
    private readonly startedAt: number;
    /**
     * The session that a phone tried to resume last, and when. It is noted at the press, before
     * the computer has answered.
     */
    private lastResume = { id: '', at: 0 };
    /**
     * Once true, `breakLines` neither cuts the lines nor plans its next run.
     */
    private isCalm = false;

    constructor(
        encryption: Encryption,
        private readonly seed: number,
        private readonly time: VirtualTime,
        start: ConstructorParameters<typeof ModePhone>[1],
    ) {
        const relay = new SimulatedRelay(() => time.now);
        // These dice settle the conditions of the whole course. Their draws depend on one
        // another's order, so a new draw in between changes what existing seeds produce.
        const dice = diceOf(seed, 'world');
        const publicKey = encodeBase64(sodium.signKeyPairFromSeed(ACCOUNT_SECRET).publicKey);
        const secret = encodeBase64(ACCOUNT_SECRET, 'base64url');
        this.startedAt = time.now;
        this.account = relay.accounts.open(publicKey);
        this.seal = new RecordSeal(encryption.legacyEncryption, null, encryption.masterBlobKey);
        this.judge = new ModeJudge(
            this.seal,
            () => time.now,
            (fault) => this.complain(fault),
        );
        // `lookups` stays 0 during the random steps and is raised for the pocket phase.
        this.manner = { transcriptDelay: dice.any([0, 5_000])!, plans: dice.any([0, 0.3])!, lookups: 0 };
        this.breaksEvery = dice.any([0, 0, 3_000])!;
        const newsDelay = dice.any([0, 400])!;
        this.hasDefaults = dice.chance(0.3);
        this.phones = ['Ada', 'Bo'].map((name) => {
            const network = new SimulatedNetwork(relay, time, diceOf(seed, name));
            Object.assign(network, { trouble: 0, isOrderly: true, account: this.account, newsDelay });
            const phone = new ModePhone(name, start, { token: relay.signIn(publicKey, name), secret }, network);
            network.onArrival = (arrival) => void this.judge.hear(phone, arrival);
            // Metadata writes count only if the relay accepted them. A write refused for its
            // version has changed nothing, so the judge does not hear of it.
            network.onCall = (event, payload, answer, hasEnded) => {
                const { result } = answer as { result?: string };
                if (event === 'update-metadata' && result === 'success') void this.noteWrite(phone, payload, hasEnded);
            };
            return phone;
        });
        this.account.listen({ messagesPosted: (id, messages) => void this.read(id, messages) });
        // Both composers are checked each time the virtual time reports that it has settled, not
        // just after an action on a phone. The judge must therefore know of a change before the
        // phone shows it.
        time.onSettled = () => {
            for (const phone of this.phones) this.judge.checkComposer(phone);
        };
    }

    /**
     * The computer is connected and the first sessions exist before the phones begin. Regular line
     * breaks start last, so that they do not disturb this setup.
     */
    async begin(): Promise<void> {
        await new ModeComputer(this.account, this.seal, {
            launch: (harness, given) => this.startSession(harness as keyof typeof USUAL, given),
            resume: (id) => this.resumeAgent(id),
        }).begin();
        for (const harness of HARNESSES) {
            // About half of these sessions carry their modes in the record from the start. The
            // others leave the phones to fall back on the usual ones. For kez no modes are given,
            // since `startSession` would not write them.
            const hasModes = harness !== 'kez' && diceOf(this.seed, harness).chance(0.5);
            await this.startSession(harness, hasModes ? USUAL[harness] : {});
        }
        for (const phone of this.phones) phone.begin();
        await this.time.pass(3_000);
        // Only Ada's app gets the defaults directly. Three more seconds pass before the course
        // goes on, while the lines are still unbroken.
        if (this.hasDefaults) this.phones[0]!.app.sync.applySettings({ agentDefaultOverrides: DEFAULTS.stored });
        await this.time.pass(3_000);
        if (this.breaksEvery > 0) this.breakLines();
    }

    end(): void {
        // The check is taken away before the apps close, so that it does not run on closed ones.
        this.time.onSettled = () => {};
        for (const { app } of this.phones) app.sync.close();
    }

    /**
     * Picks a phone, an agent and one event, starts the event and lets some time pass. Several
     * events do nothing when the phone has no session open.
     */
    async step(dice: Dice): Promise<void> {
        const phone = dice.any(this.phones)!;
        const other = this.phones.find((candidate) => candidate !== phone)!;
        const agent = dice.any([...this.agents.values()])!;
        const isIdle = phone.viewed === undefined;
        // The first number of each pair is its weight. A phone without an open session has looking
        // at 40 of about 75, against 3 of about 38 once one is open, since most other events need
        // a session. Looking prefers the session on the other phone, to bring both users together
        // in one place. A weight of 0 rules an event out, such as ending a kez agent.
        const event = dice.weighted<() => unknown>([
            [isIdle ? 40 : 3, () => this.look(phone, (dice.chance(0.6) && other.viewed?.id) || agent.id)],
            [8, () => this.choose(phone, 'permissionMode', dice)],
            [2, () => this.choose(phone, 'modelMode', dice)],
            [1, () => this.choose(phone, 'effortLevel', dice)],
            [8, () => this.send(phone, dice)],
            [4, () => this.answer(phone, dice)],
            [0.5, () => this.answerAtComputer(dice)],
            [2, () => this.work(agent)],
            [1, () => this.rename(agent, dice.below(10))],
            [2, () => agent.beat()],
            [2, () => this.turnAway(phone)],
            [0.7, () => this.restart(phone)],
            [this.agents.size < MOST_SESSIONS ? 0.7 : 0, () => this.fork(phone)],
            [agent.harness === 'kez' ? 0 : 0.5, () => agent.end()],
            [phone.viewed?.active === false ? 20 : 0, () => this.resume(phone)],
            [this.agents.size < MOST_SESSIONS ? 0.7 : 0, () => this.startFromForm(phone, dice)],
            [1, () => this.cut(phone, dice.chance(0.5))],
            [1, () => this.goDown(phone, dice.below(10_000))],
        ]);
        // Not awaited on purpose: forks, resumes and new sessions take time, and later steps are
        // meant to fall into that time.
        event();
        await this.time.pass(dice.below(dice.chance(0.2) ? 10_000 : 800));
    }

    /**
     * One phone lies in a pocket, at times without a connection, while its user works with a planning agent on the
     * other phone. The phone in the pocket only knows what is pushed to it, because it fetches nothing in the
     * background. Now and then its user takes it out to answer a request, and that answer may get lost.
     */
    async leaveOneInPocket(): Promise<void> {
        const dice = diceOf(this.seed, 'pocket');
        const [used, idle] = dice.chance(0.5) ? this.phones : this.phones.toReversed();
        // There is at least one, because `begin` starts a claude session and agents are not
        // removed.
        const agent = dice.any([...this.agents.values()].filter(({ harness }) => harness === 'claude'))!;
        // No phone can know of an agent that is started at the computer in the very moment of its press.
        const { id, at } = this.lastResume;
        if (agent.id === id && this.time.now < at + RESUME_MS) await this.time.pass(RESUME_MS);
        // An ended agent takes no turns, so it must run before the phase begins. For a running one
        // this just brings a later sign of life or turn.
        agent.revive();
        // `turnAway` flips the state, so without this condition it would wake a phone that is
        // already away.
        if (idle!.isActive) this.turnAway(idle!);
        this.look(used!, agent.id);
        // From now on about half of the plans first ask for a lookup. An agent then has two
        // requests in one turn, the second of which a phone in the pocket may learn of late.
        this.manner.lookups = 0.5;
        for (let moment = 0; moment < POCKET_MOMENTS; moment++) {
            await this.time.pass(1_000 + dice.below(4_000));
            if (agent.openRequests.length > 0) {
                // In one of five cases the answer comes from the pocket phone. `look` wakes it, a
                // second passes for it to catch up, and it goes back as soon as it has answered.
                if (dice.chance(0.2)) {
                    this.look(idle!, agent.id);
                    await this.time.pass(1_000);
                    this.answer(idle!, dice);
                    this.turnAway(idle!);
                } else this.answer(used!, dice);
                // A line that is already down is left alone. A second outage would otherwise be
                // cut short by the timer of the first.
                if (!idle!.network.isDown && dice.chance(0.5)) this.goDown(idle!, dice.below(20_000));
            } else if (!agent.isAtWork) {
                // Mostly asks for plan mode, to keep the agent planning. Otherwise `wanted` is
                // undefined and the dice decide.
                this.choose(used!, 'permissionMode', dice, dice.chance(0.7) ? 'plan' : undefined);
                this.send(used!, dice);
            }
        }
    }

    /** Once all is quiet, both phones must show the same modes for each session. */
    async calmDown(): Promise<void> {
        // Must be set before any time passes, or `breakLines` would cut the healed lines again.
        this.isCalm = true;
        for (const phone of this.phones) {
            phone.network.heal();
            if (!phone.isActive) this.turnAway(phone);
        }
        // Longer than the longest outage of 20 seconds and the 40 seconds that an agent waits for
        // an answer, so that neither is still pending from before.
        await this.time.pass(90_000);
        for (const [id, name] of this.names) {
            for (const phone of this.phones) this.look(phone, id);
            await this.time.pass(10_000);
            // A phone that shows no session yields undefined. If that is so for one phone alone,
            // the comparison below reports its missing modes as differences.
            const [first, second] = this.phones.map((phone) => phone.viewed && phone.shown(phone.viewed));
            for (const kind of KINDS) {
                if (first?.[kind] !== second?.[kind])
                    this.complain(`in the end Ada shows ${first?.[kind]} for ${name}, and Bo ${second?.[kind]}`);
            }
        }
    }

    // --- What happens

    /** `given` are the modes that the session's record has from the beginning. */
    private async startSession(harness: (typeof HARNESSES)[number], given: WrittenModes): Promise<string> {
        // With "claude" and "claude2" present the count is 2, and the next one becomes "claude3".
        // This works because no harness name begins with another.
        const count = [...this.names.values()].filter((name) => name.startsWith(harness)).length;
        const name = count === 0 ? harness : `${harness}${count + 1}`;
        const dice = diceOf(this.seed, name);
        const usual = { ...USUAL[harness], ...this.defaultsOf(harness) };
        // Every mode is first set to undefined, which overrides whatever new metadata would
        // contain, and then `given` is laid over it. A kez record is left as created, because its
        // agent keeps the modes in `lastMode`.
        const changes = harness === 'kez' ? {} : { ...each(() => undefined), ...given };
        const agent = await ModeAgent.start(this.account, this.seal, harness, changes, dice, this.manner, {
            plans: (id, callId, since) => {
                this.note(`${name} plans (${callId.slice(-4)})`);
                this.judge.agentPlans(id, callId, since);
            },
            isAllowed: (id, requestId, mode) => {
                this.note(`${name} may go on in ${mode}`);
                // Permissions of other harnesses are just logged and do not change what the judge
                // expects.
                if (harness === 'claude') this.judge.agentMayGoOn(id, requestId, mode);
            },
            reads: (id, text) => {
                // The version is read at the moment the agent begins. A kez agent has written the
                // message's modes by then, so that write is included.
                this.judge.agentReads(id, text, this.account.sessions.get(id)!.metadataVersion);
                this.note(`${name} begins with "${text}"`);
            },
        });
        // `read` looks up the agent without a check, so it must be entered here before anybody can
        // send to the session.
        this.agents.set(agent.id, agent);
        this.names.set(agent.id, name);
        // For kez the judge gets null instead of an empty object: its record holds modes that this
        // method did not give.
        this.judge.addSession(agent.id, name, usual, harness === 'kez' ? null : given);
        return agent.id;
    }

    /**
     * Takes the phone out first if it is away. The judge learns of the new view before the phone
     * opens it, so that the next composer check finds it prepared.
     */
    private look(phone: ModePhone, id: string): void {
        if (!phone.isActive) this.turnAway(phone);
        this.judge.open(phone, id);
        phone.look(id);
        this.note(`${phone.name} looks at ${this.nameOf(id)}`);
    }

    /**
     * Lets the user pick a mode in the open session, or `wanted` if it is given. The phone returns
     * undefined if nothing was chosen, and then the judge hears nothing.
     */
    private choose(phone: ModePhone, kind: Kind, dice: Dice, wanted?: string): void {
        const { viewed: session } = phone;
        if (!session) return;
        // At times the agent writes its record ten times just as the phone wants to store its
        // choice.
        if (dice.chance(0.1)) this.rename(this.agents.get(session.id)!, 10);
        const choice = phone.choose(session, kind, dice, wanted);
        if (choice === undefined) return;
        this.note(`${phone.name} chooses ${choice} in ${this.nameOf(session.id)}`);
        this.judge.choose(phone, session.id, kind, choice);
        // With a model that has no effort levels, the chosen level is lost.
        const hasLevels = phone.shown(phone.viewed!).effortLevel !== '';
        // The judge then expects the level to be "medium" again, as if the user had chosen it.
        if (!hasLevels) this.judge.choose(phone, session.id, 'effortLevel', 'medium');
    }

    private send(phone: ModePhone, dice: Dice): void {
        const { viewed: session } = phone;
        if (!session) return;
        const { id } = session;
        // The judge recognizes a message by its text, hence the random letters that tell it from
        // others of the same user.
        const text = `${phone.name} ${dice.id().slice(0, 4)}`;
        // Half of the messages are typed first, and the judge hears of the draft, while the others
        // are sent without one.
        if (dice.chance(0.5)) {
            phone.type(id, text);
            this.judge.type(phone, id);
        }
        const shown = phone.shown(session);
        const { harness } = this.agents.get(id)!;
        this.note(`${phone.name} sends "${text}" to ${this.nameOf(id)} in ${shown.permissionMode}`);
        // Reported before the phone sends, because the message may reach the relay, and so
        // `checkMessage`, soon after.
        this.judge.send(phone, id, text, shown, this.defaultsOf(harness));
        const { sessions } = phone.app.storage.getState();
        // If the store holds a different object for the session when the callback runs, the
        // composer may have changed since the press. The message is then expected in the modes
        // shown at that time. This does not apply to kez.
        void phone.send(id, text, () => {
            const current = phone.app.storage.getState().sessions[id];
            const isChanged = current && current !== sessions[id] && harness !== 'kez';
            if (isChanged) this.judge.send(phone, id, text, phone.shown(current), this.defaultsOf(harness));
        });
    }

    /**
     * Answers the first open request that the phone knows of in its open session. That may differ
     * from what the agent is waiting for, if the phone has missed news.
     */
    private answer(phone: ModePhone, dice: Dice): void {
        const { viewed: session } = phone;
        const [id, request] = Object.entries(session?.agentState?.requests ?? {})[0] ?? [];
        if (!session || !id || !request) return;
        // A yes that names no mode counts as one for `default`.
        const { approved, mode = 'default' } = phone.answer(session, id, request.tool ?? '', dice);
        if (approved) this.judge.allow(phone, id, mode);
        const answer = approved ? `yes, ${mode}` : 'no';
        this.note(`${phone.name} answers ${request.tool} in ${this.nameOf(session.id)}: ${answer}`);
    }

    /**
     * Picks among the agents that are waiting. If there are none, nothing happens and nothing is
     * logged.
     */
    private answerAtComputer(dice: Dice): void {
        const agent = dice.any([...this.agents.values()].filter(({ openRequests }) => openRequests.length > 0));
        if (!agent) return;
        this.note(`somebody answers ${this.nameOf(agent.id)} at the computer`);
        void agent.decideHere(agent.openRequests[0]!);
    }

    /**
     * Gives the agent a turn without a message from the user. An agent that is busy or has ended
     * ignores it, though the log still names it.
     */
    private work(agent: ModeAgent): void {
        this.note(`the ${this.nameOf(agent.id)} agent works`);
        void agent.work();
    }

    /** A phone that writes the session's record meanwhile meets several version conflicts in a row. */
    private rename(agent: ModeAgent, times: number): void {
        this.note(`the ${this.nameOf(agent.id)} agent writes its record ${times} times`);
        void agent.rename(times);
    }

    private async fork(phone: ModePhone): Promise<void> {
        const { viewed: session } = phone;
        // The computer knows how to copy conversations of these two harnesses alone.
        if (!session || !['claude', 'codex'].includes(this.agents.get(session.id)!.harness)) return;
        this.note(`${phone.name} forks ${this.nameOf(session.id)}`);
        await this.goOnIn(phone, session.id, phone.fork(session));
    }

    private async resume(phone: ModePhone): Promise<void> {
        const { viewed: session } = phone;
        if (!session) return;
        this.note(`${phone.name} resumes ${this.nameOf(session.id)}`);
        // Noted before the wait, so that `leaveOneInPocket` also sees a resume that is still under
        // way.
        this.lastResume = { id: session.id, at: this.time.now };
        await this.goOnIn(phone, session.id, phone.resume(session));
    }

    /**
     * The phone's user continues in another session. It takes over the modes that were chosen here, as they show when
     * the new session is ready.
     */
    private async goOnIn(phone: ModePhone, from: string, next: Promise<string | undefined>): Promise<void> {
        // A restart gives the phone another app. Remembering this one shows after the wait whether
        // the user is still in the same app; if not, the result is dropped. A failed or empty
        // answer ends here as well.
        const { app } = phone;
        const to = await next.catch(() => undefined);
        const source = phone.app === app && app.storage.getState().sessions[from];
        if (!to || !source) return;
        // Continuing in the same session carries nothing over, since its modes are already there.
        if (to !== from) this.judge.carryOver(phone, from, to, phone.shown(source));
        this.look(phone, to);
    }

    /** The agent continues in its old session, or in a new one whose record has the same modes. */
    private async resumeAgent(id: string): Promise<string> {
        const agent = this.agents.get(id)!;
        // Two agents in one session would both work through its messages, so resuming a running
        // one counts as a fault.
        if (agent.isRunning) this.complain(`a second agent goes on in ${this.nameOf(id)}`);
        // Either way happens about half the time. Kez stays in its old session, because
        // `startSession` would ignore the modes given for a new one.
        if (diceOf(this.seed, `resume ${this.agents.size}`).chance(0.5) || agent.harness === 'kez') {
            agent.revive();
            return id;
        }
        // Taken from the old agent's record and not from a phone, whose choices may not have
        // arrived there yet.
        const { permissionMode, modelMode, effortLevel } = await agent.record.metadata();
        const given = { permissionMode, modelMode, effortLevel };
        return this.startSession(agent.harness as keyof typeof USUAL, given);
    }

    private async startFromForm(phone: ModePhone, dice: Dice): Promise<void> {
        const harness = dice.pick<'claude' | 'codex'>(['claude', 'codex']);
        const permissionMode = dice.pick(['default', harness === 'claude' ? 'bypassPermissions' : 'read-only']);
        const modes = { ...USUAL[harness], permissionMode };
        const text = `${phone.name} ${dice.id().slice(0, 4)}`;
        // There is no session id yet, so the judge is told of the first message by phone and text
        // alone. This has to happen before the session starts, as the message can arrive before
        // `startSession` returns.
        this.judge.sendFirst(phone, text, modes);
        this.note(`${phone.name} starts a ${harness} session in ${permissionMode} with "${text}"`);
        const { app } = phone;
        const id = await phone.startSession(harness, modes, text);
        if (!id || phone.app !== app) return;
        // The modes of the form count as the user's choices in the new session, and the judge must
        // have them before the phone opens it.
        for (const kind of KINDS) this.judge.choose(phone, id, kind, modes[kind]);
        this.look(phone, id);
    }

    /**
     * Flips between taking the phone and putting it away, so callers that want one of the two
     * check `isActive` first.
     */
    private turnAway(phone: ModePhone): void {
        phone.setActive(!phone.isActive);
        this.note(`${phone.name} ${phone.isActive ? 'takes the phone' : 'puts the phone away'}`);
    }

    private restart(phone: ModePhone): void {
        this.note(`${phone.name} starts the app anew`);
        // The judge is told first, so that the new app is not measured by what the old one showed.
        this.judge.restart(phone);
        phone.restart();
    }

    private cut(phone: ModePhone, mayRecover: boolean): void {
        this.note(`${phone.name}'s line breaks`);
        phone.network.cut({ mayRecover });
    }

    private goDown(phone: ModePhone, milliseconds: number): void {
        this.note(`${phone.name} has no line for ${milliseconds} ms`);
        phone.network.goDown();
        // The line returns by this timer alone, unless `calmDown` heals it earlier.
        setTimeout(() => phone.network.comeBack(), milliseconds);
    }

    /**
     * Cuts both lines at once and plans its own next run. `begin` calls it only for a positive
     * interval, because with 0 it would repeat without a pause.
     */
    private breakLines(): void {
        if (this.isCalm) return;
        for (const { network } of this.phones) network.cut({ mayRecover: false });
        setTimeout(() => this.breakLines(), this.breaksEvery);
    }

    /**
     * The judge has to open the sealed payload first, so the log entry carries the time at which
     * that was done.
     */
    private async noteWrite(phone: ModePhone, payload: string, hasEnded: boolean): Promise<void> {
        this.note(`${phone.name} has written ${await this.judge.hearWrite(phone, payload, hasEnded)}`);
    }

    /** The relay has received messages. Checks them and passes them on to their agent. */
    private async read(id: string, messages: readonly StoredMessage[]): Promise<void> {
        const agent = this.agents.get(id)!;
        // Records and messages are matched by index below, which needs one record for each
        // message, in the same order.
        const records = (await this.seal.openAll(messages.map(({ content }) => content.c))) as TranscriptRecord[];
        const texts = records.map(({ content, meta = {} }, index) => {
            const { text } = content as { text: string };
            this.result.messages++;
            this.judge.checkMessage(id, text, meta);
            return { id: messages[index]!.id, text, meta };
        });
        // The agent gets the messages after all of them have been checked, so its `reads` cannot
        // come before the check.
        agent.receive(texts);
    }

    private defaultsOf(harness: Harness): Partial<Modes> {
        // Without own defaults in this course, or for a harness that has none, this is an empty
        // object and the usual modes stay in force.
        return (this.hasDefaults && DEFAULTS.shown[harness as keyof typeof DEFAULTS.shown]) || {};
    }

    private nameOf(id: string): string {
        return this.names.get(id)!;
    }

    /**
     * A fault also goes into the log, where it stands among the events that led to it.
     */
    private complain(what: string): void {
        this.note(`FAULT: ${what}`);
        this.result.faults.push(what);
    }

    private note(what: string): void {
        // Seconds since the start of the course. An event 2345 ms after it begins with "2.345".
        this.result.events.push(`${((this.time.now - this.startedAt) / 1_000).toFixed(3)} ${what}`);
    }
}
