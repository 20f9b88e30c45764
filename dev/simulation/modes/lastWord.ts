/** The modes in which a session works, by the names that the composer uses. */
export const KINDS = ['permissionMode', 'modelMode', 'effortLevel'] as const;
export type Kind = (typeof KINDS)[number];
export type Modes = Record<Kind, string>;
/** The modes as they are stored in the session's record, which is its metadata at the relay. */
export type WrittenModes = Partial<Record<Kind, string | null>>;

/** A choice by a person, or something that the agent did, which sets a mode from that time on. */
interface Word {
    value: string;
    at: number;
}

/** The agent went into plan mode, or was allowed to leave it or to edit files without asking. */
interface AgentWord extends Word {
    /** When the agent reported it, which may be later than `at`. */
    saidAt: number;
}

/** A change of one mode in the session's record. */
interface Change extends Word {
    kind: Kind;
    version: number;
    writtenAt: number;
    by: string;
    /** If no person chose the value, the id of the agent's word that the phone followed. */
    follows?: string;
}

/**
 * What one phone knows, and which modes it may show. If it cannot know which of two words is the later, both are right.
 */
interface View {
    /** The latest version of the record that has reached the phone. */
    version: number;
    /** The version of the latest agent state that was pushed to the phone. */
    state?: number;
    right: Record<Kind, Set<string>>;
    /** When the latest word that the phone knows was spoken. `learnedAt` says when the phone learned of it. */
    at: Record<Kind, number>;
    learnedAt: Record<Kind, number>;
    chosen: Partial<Record<Kind, Word>>;
    /**
     * What was chosen on the phone before `chosen`. That may reach the record late, so a record with this value need
     * not be news.
     */
    chosenBefore: Partial<Record<Kind, string>>;
    /** Whether anybody has chosen this mode, as far as the phone knows. */
    isChosen: Record<Kind, boolean>;
    /** The agent's words that the phone may know, by id, and since when. */
    heard: Map<string, number>;
    /** Ids of the agent's words that have been applied to `right` and are not applied again. */
    counted: Set<string>;
}

/** After this time every phone with a connection has heard of what an agent did. */
const HEARSAY_MS = 8_000;

export const each = <Value>(make: (kind: Kind) => Value) =>
    Object.fromEntries(KINDS.map((kind) => [kind, make(kind)])) as Record<Kind, Value>;

/**
 * The referee of one session. It decides which modes each phone should show: those of the last word, as far as the
 * phone can know of it. It is told what people and agents do and what reaches which phone, and shares no code with the
 * app.
 */
export class LastWord {
    private readonly changes: Change[] = [];
    private readonly views = new Map<string, View>();
    /** What each phone knew when its app last ended. Writes of that app may still reach the relay. */
    private readonly endedViews = new Map<string, View>();
    private readonly agentWords = new Map<string, AgentWord>();
    private readonly first: Modes;
    /** Since when the agent may be in plan mode. Null if it is not. */
    private planningSince: number | null = null;
    /** The last choice for each mode, on either phone. */
    private readonly lastChosen: Partial<Record<Kind, Word>> = {};
    /** When somebody last sent a message in another mode than "plan". */
    private writtenAt = 0;

    constructor(
        /** The modes of a session for which nobody has chosen any. */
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

    /**
     * Whether this is the last choice, made on any phone after all that the agent did. A phone that shows it is right,
     * even if it could not be expected to know.
     */
    isLastChoice(kind: Kind, value: string): boolean {
        const last = this.lastChosen[kind];
        return last?.value === value && last.at > this.lastAgentWordAt;
    }

    /** After a complaint, what the phone shows counts as right, so that one fault is not reported again and again. */
    accept(phone: string, kind: Kind, value: string): void {
        this.views.get(phone)!.right[kind] = new Set([value]);
    }

    /** The phone's app ends and starts anew. Choices that have not reached the relay are lost with it. */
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
        this.lastChosen[kind] = { value, at };
        view.isChosen[kind] = true;
        view.at[kind] = at;
        view.learnedAt[kind] = at;
    }

    /**
     * The relay has accepted a new version of the record from this phone, or from its former app (`hasEnded`). If the
     * phone only followed the agent and thereby overwrote a later choice of a person, returns that lost choice.
     */
    write(phone: string, version: number, record: WrittenModes, now: number, hasEnded: boolean): string | undefined {
        let lost: string | undefined;
        for (const kind of KINDS) {
            const value = record[kind];
            const shown = value ?? this.usual[kind];
            const { chosen: choices, heard, counted } = (hasEnded ? this.endedViews : this.views).get(phone) ?? {};
            const chosen = choices?.[kind];
            // The record may already have this value, for example "plan". Whoever chooses "plan" again, right after
            // they have allowed the agent to leave it, means a new plan.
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
            // Right after a choice was written, the phone cannot have known of it.
            const isOld = last && last.at > at && last.writtenAt + HEARSAY_MS < now;
            const isAware = last && (chosen?.at ?? 0) > last.writtenAt;
            if (isOld && !last.follows && !isAware && shown !== 'plan') lost = last.value;
            this.changes.push({ ...change, at, follows });
        }
        this.record = record;
        return lost;
    }

    /** The phone receives this version of the record. */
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
            // The record has no times, so a value that another device has written replaces the one before. The old one
            // may stay as well if nobody chose the new one and it follows an older word of the agent, or if the phone
            // cannot tell that the value was changed and changed back.
            const isOlder = last.follows !== undefined && view.at[kind] > last.at;
            const isDoubtful = isOlder || last.value === before || last.value === view.chosenBefore[kind];
            view.right[kind] = new Set([...(isDoubtful ? view.right[kind] : []), last.value]);
            view.at[kind] = Math.max(view.at[kind], last.at);
            view.learnedAt[kind] = now;
            if (kind === 'permissionMode') this.recall(view, last.at);
        }
        view.version = Math.max(view.version, version);
    }

    /**
     * The phone receives a new version of the agent state. Returns whether it also had the version before: otherwise it
     * cannot know how old the decisions in the new one are.
     */
    hearState(phone: string, version: number): boolean {
        const view = this.views.get(phone);
        const isNext = view?.state === version - 1;
        if (view) view.state = version;
        return isNext;
    }

    /** The agent works in another mode since the time `at`. No phone knows of it yet. */
    agentSays(id: string, value: string, at: number, saidAt: number): void {
        this.agentWords.set(id, { value, at, saidAt });
        this.planningSince = value === 'plan' ? saidAt : null;
    }

    /**
     * Somebody sends a message in this mode. Another mode than "plan" ends the agent's plan mode, if its plan is so old
     * that the sender can have heard of it.
     */
    send(mode: string | undefined, at: number): void {
        if (mode !== 'plan') this.writtenAt = at;
        const isPlanning = this.planningSince !== null && at < this.planningSince + HEARSAY_MS;
        if (mode !== undefined && mode !== 'plan' && !isPlanning) this.planningSince = null;
    }

    /**
     * Whether somebody has sent a message in another mode since the agent said that it plans, perhaps without knowing
     * of the plan.
     */
    isAnswered(id: string): boolean {
        return this.writtenAt > (this.agentWords.get(id)?.saidAt ?? 0);
    }

    /**
     * Somebody opens the session on this phone. If the agent still plans, the phone may show "plan", whatever the
     * record says.
     */
    open(phone: string): void {
        const view = this.views.get(phone);
        const [id] = [...this.agentWords].at(-1) ?? [];
        if (view && id && this.planningSince !== null && !view.counted.has(id)) view.right.permissionMode.add('plan');
    }

    /** From now on the phone may know what the agent did, and may show the mode that follows from it. */
    mayHearAgent(phone: string, id: string, now: number): void {
        const view = this.views.get(phone);
        const word = this.agentWords.get(id);
        if (!view || !word || view.counted.has(id)) return;
        // A list brings the record together with the agent's requests, and does not tell which of them is newer.
        const isInDoubt = view.learnedAt.permissionMode === now;
        if (view.heard.has(id) && !isInDoubt) return;
        view.heard.set(id, view.heard.get(id) ?? now);
        // A phone that learns only afterwards how a plan was decided need not change its mode for it.
        if (word.value !== 'plan') view.counted.add(id);
        // If the plan was decided only a moment ago, the phone may not have heard of that yet and still show "plan".
        const isFresh = now < [...this.agentWords.values()].at(-1)!.saidAt + HEARSAY_MS;
        if (word.value !== 'plan' || this.planningSince !== null || isFresh) view.right.permissionMode.add(word.value);
    }

    /** From now on the phone must know what the agent did. */
    hearAgent(phone: string, id: string, now: number): void {
        const view = this.views.get(phone);
        const word = this.agentWords.get(id);
        if (!view || !word || view.counted.has(id)) return;
        view.counted.add(id);
        const { right, at, learnedAt } = view;
        const isLast = Math.max(at.permissionMode, learnedAt.permissionMode) <= word.at;
        // The mode that the phone shows was chosen, or reached it, after the agent's word but before the phone could
        // know of that word. Then either of the two is right.
        const isDoubtful = learnedAt.permissionMode <= (view.heard.get(id) ?? now);
        // When a plan ends, the phone may already show another mode than "plan". That mode stays right until the phone
        // on which the plan was answered has written the record.
        const kept = word.value === 'plan' ? [] : [...right.permissionMode].filter((mode) => mode !== 'plan');
        if (isLast) right.permissionMode = new Set([...kept, word.value]);
        else if (isDoubtful || kept.length > 0) right.permissionMode.add(word.value);
        if (isLast) at.permissionMode = word.at;
        this.recall(view, word.saidAt);
    }

    /**
     * The phone has just received a word that was spoken at `spokenAt`. Later words of the agent may have reached the
     * phone before that one, so they are right too.
     */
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
