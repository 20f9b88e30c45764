/** What a session works in, as its composer names it. */
export const KINDS = ['permissionMode', 'modelMode', 'effortLevel'] as const;
export type Kind = (typeof KINDS)[number];
export type Modes = Record<Kind, string>;
/** As the session's record has them. */
export type WrittenModes = Partial<Record<Kind, string | null>>;

/** Something that says what a session works in from now on. */
interface Word {
    value: string;
    at: number;
}

/** The agent is in plan mode, or was allowed to leave it. */
interface AgentWord extends Word {
    /** When it told of that: it may have been so for a while. */
    saidAt: number;
}

/** A change of one kind in the session's record at the relay. */
interface Change extends Word {
    kind: Kind;
    version: number;
    writtenAt: number;
    by: string;
    /** Not chosen by a person: it follows what the agent did, or what was answered to it. */
    follows?: string;
}

/** What one phone must show. Two things that nobody could put in order may both be right. */
interface View {
    /** The version of the record that has reached it. */
    version: number;
    /** The latest state of the agent that was pushed to it. */
    state?: number;
    right: Record<Kind, Set<string>>;
    /** When the newest word that it knows was spoken, and since when it knows. */
    at: Record<Kind, number>;
    learnedAt: Record<Kind, number>;
    chosen: Partial<Record<Kind, Word>>;
    /** Chosen there before that, and perhaps on its way: the record may say so by this phone or by another. */
    chosenBefore: Partial<Record<Kind, string>>;
    /** Whether anybody has chosen anything, as far as it knows. */
    isChosen: Record<Kind, boolean>;
    /** Since when it may know of the agent's own words. Each counts once. */
    heard: Map<string, number>;
    /** Those that it must know. */
    counted: Set<string>;
}

/** Until everybody with a line has heard of what an agent did. */
const HEARSAY_MS = 8_000;

export const each = <Value>(make: (kind: Kind) => Value) =>
    Object.fromEntries(KINDS.map((kind) => [kind, make(kind)])) as Record<Kind, Value>;

/**
 * The referee of one session: who had the last word, as far as each phone can know. It is told what people and agents do
 * and what reaches whom, and knows nothing of how the app comes to the same.
 */
export class LastWord {
    private readonly changes: Change[] = [];
    private readonly views = new Map<string, View>();
    /** Of the apps that have ended last: what they have sent may arrive later. */
    private readonly endedViews = new Map<string, View>();
    private readonly agentWords = new Map<string, AgentWord>();
    private readonly first: Modes;
    /** Since when the agent may be in plan mode. */
    private planningSince: number | null = null;
    /** What somebody has chosen last, on either phone. */
    private readonly lastChosen: Partial<Record<Kind, Word & { by: string }>> = {};
    /** When somebody last wrote in another mode than that. */
    private writtenAt = 0;

    constructor(
        /** While nobody has chosen. */
        private readonly usual: Modes,
        private record: WrittenModes,
    ) {
        this.first = each((kind) => record[kind] ?? usual[kind]);
    }

    isChosen(phone: string, kind: Kind): boolean {
        return this.views.get(phone)!.isChosen[kind];
    }

    rightFor(phone: string, kind: Kind): ReadonlySet<string> | undefined {
        return this.views.get(phone)?.right[kind];
    }

    /** Chosen on the other phone, after all that the agent did: who shows that is right, however little they can know. */
    isLastOfOther(phone: string, kind: Kind, value: string): boolean {
        const last = this.lastChosen[kind];
        return last?.value === value && last.by !== phone && last.at > this.lastAgentWordAt;
    }

    /** The referee has complained, and goes on with what there is. */
    accept(phone: string, kind: Kind, value: string): void {
        this.views.get(phone)!.right[kind] = new Set([value]);
    }

    /** A choice that has not reached the relay ends with the app. */
    restart(phone: string): void {
        const view = this.views.get(phone);
        if (view) this.endedViews.set(phone, view);
        this.views.delete(phone);
        for (const change of this.changes) if (change.by === phone) change.by = '';
    }

    choose(phone: string, kind: Kind, value: string, at: number): void {
        const view = this.views.get(phone)!;
        view.right[kind] = new Set([value]);
        view.chosenBefore[kind] = view.chosen[kind]?.value;
        view.chosen[kind] = { value, at };
        this.lastChosen[kind] = { value, at, by: phone };
        view.isChosen[kind] = true;
        view.at[kind] = at;
        view.learnedAt[kind] = at;
    }

    /**
     * The relay has taken a new version of the record from this phone, or from its app that has ended since. Gives the
     * choice that was lost to it, if somebody had made that after the agent was allowed what the phone still follows.
     */
    write(phone: string, version: number, record: WrittenModes, now: number, hasEnded: boolean): string | undefined {
        let lost: string | undefined;
        for (const kind of KINDS) {
            const value = record[kind];
            const shown = value ?? this.usual[kind];
            const { chosen: choices, heard, counted } = (hasEnded ? this.endedViews : this.views).get(phone) ?? {};
            const chosen = choices?.[kind];
            // Whoever chooses the same plan again, right after they have allowed to leave it, means that.
            const isAnew = kind === 'permissionMode' && chosen?.value === shown && chosen.at > this.lastAgentWordAt;
            if (value === this.record[kind] && !isAnew) continue;
            const isKnown = (id: string) => !heard || heard.has(id) || counted?.has(id);
            const followed = [...this.agentWords].findLast(
                ([id, word]) => kind === 'permissionMode' && word.value === shown && isKnown(id),
            );
            const change = { kind, version, writtenAt: now, by: hasEnded ? '' : phone, value: shown };
            const isChosen = chosen?.value === shown && chosen.at >= (followed?.[1].at ?? 0);
            if (isChosen || !followed) {
                this.changes.push({ ...change, at: chosen?.at ?? 0 });
                continue;
            }
            const [follows, { at }] = followed;
            const last = this.changes.findLast((other) => other.kind === kind);
            // In the first moments nobody can have known of the choice.
            const isOld = last && last.at > at && last.writtenAt + HEARSAY_MS < now;
            const isAware = last && (chosen?.at ?? 0) > last.writtenAt;
            if (isOld && !last.follows && !isAware && shown !== 'plan') lost = last.value;
            this.changes.push({ ...change, at, follows });
        }
        this.record = record;
        return lost;
    }

    /** This version of the record reaches the phone. */
    hear(phone: string, version: number, now: number): void {
        const view = this.views.get(phone);
        if (!view) {
            this.views.set(phone, this.firstView(version));
            return;
        }
        for (const kind of KINDS) {
            const before = this.recordAt(view.version, kind);
            const news = this.changes.filter(
                (change) => change.kind === kind && change.version > view.version && change.version <= version,
            );
            const last = news.at(-1);
            if (last?.follows) view.counted.add(last.follows);
            if (!last || last.by === phone) continue;
            view.isChosen[kind] = true;
            // The record has no times: whatever another device has chosen stands. But nobody chose what only follows, and
            // whoever hears of the last of several changes cannot know of one that was taken back.
            const isOlder = last.follows !== undefined && view.at[kind] > last.at;
            const isDoubtful = isOlder || last.value === before || last.value === view.chosenBefore[kind];
            view.right[kind] = new Set([...(isDoubtful ? view.right[kind] : []), last.value]);
            view.at[kind] = Math.max(view.at[kind], last.at);
            view.learnedAt[kind] = now;
            if (kind === 'permissionMode') this.recall(view, last.at);
        }
        view.version = Math.max(view.version, version);
    }

    /** Gives whether the phone has missed none since the one before: else nobody there knows how old a decision is. */
    hearState(phone: string, version: number): boolean {
        const view = this.views.get(phone);
        const isNext = view?.state === version - 1;
        if (view) view.state = version;
        return isNext;
    }

    /** The agent has gone into plan mode or out of it, at that time. Nobody knows yet. */
    agentSays(id: string, value: string, at: number, saidAt: number): void {
        this.agentWords.set(id, { value, at, saidAt });
        this.planningSince = value === 'plan' ? saidAt : null;
    }

    /** Somebody writes in this mode, and can have heard of the plan. */
    send(mode: string | undefined, at: number): void {
        if (mode !== 'plan') this.writtenAt = at;
        const isPlanning = this.planningSince !== null && at < this.planningSince + HEARSAY_MS;
        if (mode !== undefined && mode !== 'plan' && !isPlanning) this.planningSince = null;
    }

    /** Whether somebody has written in another mode since the agent said that it plans, perhaps without knowing. */
    isAnswered(id: string): boolean {
        return this.writtenAt > (this.agentWords.get(id)?.saidAt ?? 0);
    }

    /** Somebody opens the session. What the agent did meanwhile may count for more than the record. */
    open(phone: string): void {
        const view = this.views.get(phone);
        const [id] = [...this.agentWords].at(-1) ?? [];
        if (view && id && this.planningSince !== null && !view.counted.has(id)) view.right.permissionMode.add('plan');
    }

    /** The phone may know now what the agent did: whether it counts depends on what has happened since. */
    mayHearAgent(phone: string, id: string, now: number): void {
        const view = this.views.get(phone);
        const word = this.agentWords.get(id);
        if (!view || !word || view.heard.has(id) || view.counted.has(id)) return;
        view.heard.set(id, now);
        // Whoever only finds a plan decided may leave it at that.
        if (word.value !== 'plan') view.counted.add(id);
        // Nor need it have heard yet that the plan was decided a moment ago.
        const isFresh = now < [...this.agentWords.values()].at(-1)!.saidAt + HEARSAY_MS;
        if (word.value !== 'plan' || this.planningSince !== null || isFresh) view.right.permissionMode.add(word.value);
    }

    /** The phone must know now what the agent did. */
    hearAgent(phone: string, id: string, now: number): void {
        const view = this.views.get(phone);
        const word = this.agentWords.get(id);
        if (!view || !word || view.counted.has(id)) return;
        view.counted.add(id);
        const { right, at, learnedAt } = view;
        const isLast = Math.max(at.permissionMode, learnedAt.permissionMode) <= word.at;
        // Chosen or heard of after it had happened, but before anybody here could know: both may pass for the last word.
        const isDoubtful = learnedAt.permissionMode <= (view.heard.get(id) ?? now);
        // Whoever has been told of another mode than "plan" keeps that until the answer's own phone has written.
        const kept = word.value === 'plan' ? [] : [...right.permissionMode].filter((mode) => mode !== 'plan');
        if (isLast) right.permissionMode = new Set([...kept, word.value]);
        else if (isDoubtful || kept.length > 0) right.permissionMode.add(word.value);
        if (isLast) at.permissionMode = word.at;
        this.recall(view, word.saidAt);
    }

    /** What the agent did after that time may have reached the phone before the word that was spoken then. */
    private recall({ right, heard, counted }: View, spokenAt: number): void {
        for (const [id, { value, saidAt }] of this.agentWords)
            if (saidAt > spokenAt && (heard.has(id) || counted.has(id))) right.permissionMode.add(value);
    }

    private get lastAgentWordAt(): number {
        return [...this.agentWords.values()].at(-1)?.at ?? 0;
    }

    private recordAt(version: number, kind: Kind): string {
        const latest = this.changes.findLast((change) => change.kind === kind && change.version <= version);
        return latest?.value ?? this.first[kind];
    }

    private firstView(version: number): View {
        const right = each((kind) => new Set([this.recordAt(version, kind)]));
        const at = each((kind) => this.changes.findLast((change) => change.kind === kind)?.at ?? 0);
        const isChosen = each((kind) => this.record[kind] != null);
        const learnedAt = { ...at };
        const own = { chosen: {}, chosenBefore: {}, heard: new Map(), counted: new Set<string>() };
        return { version, right, at, learnedAt, isChosen, ...own };
    }
}
