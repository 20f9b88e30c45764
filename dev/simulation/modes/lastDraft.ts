import { each, type Kind, type Modes } from './lastWord';

interface Draft {
    version: number;
    by: string;
    stamp: number;
    right: Record<Kind, ReadonlySet<string>>;
    /** True if this is no draft of a phone, but the harness's note of a message's modes. */
    isTold: boolean;
}

interface View {
    /** When each mode was last chosen on this phone. */
    chosenAt?: Partial<Record<Kind, number>>;
    version: number;
    right: Record<Kind, ReadonlySet<string>>;
    /** When the latest modes that the phone knows were chosen. */
    at: number;
    /**
     * The latest time with which the phone itself may have stamped a draft. Sending also stamps one, with the same
     * modes.
     */
    stampedAt: number;
}

/**
 * The app moves a stamp on until it is later than the one before. So two stamps that are this close may be in either
 * order.
 */
const TIE_MS = 100;

/** The referee of a session whose modes are stored in its draft: all of them together, with the time of the choice. */
export class LastDraft {
    private readonly drafts: Draft[] = [];
    private readonly views = new Map<string, View>();

    constructor(private readonly first: Modes) {}

    rightFor(phone: string, kind: Kind): ReadonlySet<string> | undefined {
        return this.views.get(phone)?.right[kind];
    }

    accept(phone: string, kind: Kind, value: string): void {
        const view = this.views.get(phone)!;
        view.right = { ...view.right, [kind]: new Set([value]) };
    }

    choose(phone: string, kind: Kind, value: string, at: number): void {
        this.accept(phone, kind, value);
        const view = this.views.get(phone)!;
        Object.assign(view, { at, stampedAt: at, chosenAt: { ...view.chosenAt, [kind]: at } });
    }

    /** Typing stores a draft with the modes that the composer shows, as if they had been chosen again. */
    type(phone: string, at: number): void {
        Object.assign(this.views.get(phone)!, { at, stampedAt: at });
    }

    send(phone: string, at: number): void {
        this.views.get(phone)!.stampedAt = at;
    }

    /** `modes` is null if the composer is empty. It then shows the modes of the last message. */
    write(phone: string, version: number, stamp: number, modes: Modes | null): void {
        const held = this.views.get(phone)!.right;
        // The phone may have put its draft together before it knew the latest choice, so the modes before that are
        // right too.
        const before = this.drafts.at(-1)?.right ?? held;
        const right = each((kind) => new Set(modes ? [modes[kind]] : [...held[kind], ...before[kind]]));
        this.drafts.push({ version, by: phone, stamp, right, isTold: false });
    }

    /** The harness has begun with a message and notes in the record in which modes the message was sent. */
    take(phone: string, version: number, arrivedAt: number, modes: Modes): void {
        const right = each((kind) => new Set([modes[kind]]));
        this.drafts.push({ version, by: phone, stamp: arrivedAt, right, isTold: true });
    }

    hear(phone: string, version: number, _now: number): void {
        const view = this.views.get(phone);
        const news = this.drafts.filter((draft) => draft.version > (view?.version ?? 0) && draft.version <= version);
        const last = news.findLast(({ isTold }) => !isTold);
        if (!view) {
            const right = last?.right ?? each((kind) => new Set([this.first[kind]]));
            this.views.set(phone, { version, right, at: last?.stamp ?? 0, stampedAt: last?.stamp ?? 0 });
            return;
        }
        view.version = Math.max(view.version, version);
        for (const draft of news) if (draft.isTold && draft.stamp > view.at) allow(view, draft);
        if (!last || last.by === phone) return;
        // Even if this phone's draft is the later one, modes that were not chosen here since may come from the other
        // draft.
        if (last.stamp <= Math.max(view.at, view.stampedAt) + TIE_MS) allow(view, last);
        else view.right = last.right;
        view.at = Math.max(view.at, last.stamp);
    }
}

function allow(view: View, { right, stamp }: Draft): void {
    const held = view.right;
    const isChosenSince = (kind: Kind) => (view.chosenAt?.[kind] ?? 0) > stamp + TIE_MS;
    view.right = each((kind) => new Set([...held[kind], ...(isChosenSince(kind) ? [] : right[kind])]));
}
