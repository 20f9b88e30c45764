import { each, type Kind, type Modes } from './lastWord';

interface Draft {
    version: number;
    by: string;
    stamp: number;
    right: Record<Kind, ReadonlySet<string>>;
    /** The harness tells of a message's modes, which is how they may reach a phone first. */
    isTold: boolean;
}

interface View {
    /** When each kind was chosen here. */
    chosenAt?: Partial<Record<Kind, number>>;
    version: number;
    right: Record<Kind, ReadonlySet<string>>;
    /** When its newest word was spoken. */
    at: number;
    /** Sending may have stamped the same modes once more. */
    stampedAt: number;
}

/** Stamps are moved on so that each is later than the one before. */
const TIE_MS = 100;

/** The referee of a session whose modes travel with its draft, all at once and with the time of the choice. */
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

    /** Whoever types says once more what their composer shows. */
    type(phone: string, at: number): void {
        Object.assign(this.views.get(phone)!, { at, stampedAt: at });
    }

    send(phone: string, at: number): void {
        this.views.get(phone)!.stampedAt = at;
    }

    /** `modes` is null for a composer that is empty and goes by the last message. */
    write(phone: string, version: number, stamp: number, modes: Modes | null): void {
        const held = this.views.get(phone)!.right;
        // It was put together a moment ago, perhaps before the choice that holds now.
        const before = this.drafts.at(-1)?.right ?? held;
        const right = each((kind) => new Set(modes ? [modes[kind]] : [...held[kind], ...before[kind]]));
        this.drafts.push({ version, by: phone, stamp, right, isTold: false });
    }

    /** The harness has come to a message, and writes down in what modes it was sent. */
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
        // What was not chosen here since comes from the other draft, also where this one is the later.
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
