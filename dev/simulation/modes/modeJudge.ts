import type { AgentState } from '@/wire/agentState';
import type { Metadata } from '@/wire/metadata';
import type { RecordSeal } from '../../computer/accountKeys';
import type { TranscriptRecord } from '../../computer/agent/dialect';
import type { MessageModes } from '../../computer/agent/reply';
import type { StoredMessage } from '../../relay/relayTypes';
import type { Arrival } from '../simulatedNetwork';
import { LastDraft } from './lastDraft';
import { each, KINDS, type Kind, LastWord, type Modes, type WrittenModes } from './lastWord';
import type { ModePhone } from './modePhone';

/** Nobody notices a wrong mode that is gone again after this time. */
const GLANCE_MS = 50;
/** After this time a phone has fetched whatever it lacked of a transcript. */
const NOTICE_MS = 2_000;

interface Sent {
    by: string;
    /** When the message reached the relay. */
    arrivedAt: number;
    shown: Modes;
    /** Which modes somebody has chosen. Messages to some agents leave out the others. */
    isChosen: Record<Kind, boolean>;
}

interface Allowed {
    by: ModePhone;
    requestId: string;
    mode: string;
    at: number;
}

/**
 * Tells the referee of each session what people and agents do and what reaches which phone. Complains about each
 * message that was not sent in the modes of its composer, and about each composer that shows a mode which its referee
 * does not allow.
 */
export class ModeJudge {
    private readonly words = new Map<string, LastWord>();
    private readonly drafts = new Map<string, LastDraft>();
    private readonly names = new Map<string, string>();
    private readonly sent = new Map<string, Sent>();
    /** Since when a composer has been showing a wrong mode. */
    private readonly wrongSince = new Map<string, number>();
    /** The requests that were allowed on a phone since its app was last started. */
    private allowed: Allowed[] = [];

    constructor(
        private readonly seal: RecordSeal,
        private readonly now: () => number,
        private readonly complain: (fault: string) => void,
    ) {}

    /**
     * `given` are the modes that the session's record has from the beginning, or null if the modes are stored in its
     * draft.
     */
    addSession(id: string, name: string, usual: Modes, given: WrittenModes | null): void {
        this.names.set(id, name);
        if (given) this.words.set(id, new LastWord(usual, given));
        else this.drafts.set(id, new LastDraft(usual));
    }

    // --- What people and agents do

    open(phone: ModePhone, id: string): void {
        this.words.get(id)?.open(phone.name);
    }

    choose(phone: ModePhone, id: string, kind: Kind, value: string): void {
        this.refereeOf(id).choose(phone.name, kind, value, this.now());
    }

    /** The phone's user continues in another session, as if they had chosen the same modes there as here. */
    carryOver(phone: ModePhone, from: string, to: string, shown: Modes): void {
        const words = this.words.get(from)!;
        for (const kind of KINDS)
            if (words.isChosen(phone.name, kind) && shown[kind] !== '') this.choose(phone, to, kind, shown[kind]);
    }

    type(phone: ModePhone, id: string): void {
        this.drafts.get(id)?.type(phone.name, this.now());
    }

    /**
     * `defaults` are the user's own defaults. Every message carries them, also if nobody has chosen them for the
     * session.
     */
    send(phone: ModePhone, id: string, text: string, shown: Modes, defaults: Partial<Modes>): void {
        const words = this.words.get(id);
        const isChosen = each((kind) => kind in defaults || (words?.isChosen(phone.name, kind) ?? true));
        this.sent.set(text, { by: phone.name, arrivedAt: 0, shown, isChosen });
        this.drafts.get(id)?.send(phone.name, this.now());
    }

    /** Somebody sends the first message of a session that does not exist yet. */
    sendFirst(phone: ModePhone, text: string, modes: Modes): void {
        this.sent.set(text, { by: phone.name, arrivedAt: 0, shown: modes, isChosen: each(() => true) });
    }

    allow(phone: ModePhone, requestId: string, mode: string): void {
        this.allowed.push({ by: phone, requestId, mode, at: this.now() });
    }

    restart(phone: ModePhone): void {
        for (const words of this.words.values()) words.restart(phone.name);
        this.allowed = this.allowed.filter(({ by }) => by !== phone);
    }

    agentPlans(id: string, callId: string, since: number): void {
        this.words.get(id)?.agentSays(callId, 'plan', since, this.now());
    }

    /**
     * An agent's request was allowed. The mode counts since somebody pressed the answer on a phone, or since now if
     * that was done at the computer.
     */
    agentMayGoOn(id: string, requestId: string, mode: string): void {
        const answer = this.allowed.find((given) => given.requestId === requestId && given.mode === mode);
        this.words.get(id)?.agentSays(`allowed ${requestId}`, mode, answer?.at ?? this.now(), this.now());
    }

    /** An agent begins with a message. This version of the record says in which modes the message was sent. */
    agentReads(id: string, text: string, version: number): void {
        const { by, arrivedAt, shown } = this.sent.get(text)!;
        this.drafts.get(id)?.take(by, version, arrivedAt, shown);
    }

    // --- What reaches whom

    /**
     * The phone, or its former app (`hasEnded`), has written a session's record. Returns what it wrote, for the log.
     */
    async hearWrite(phone: ModePhone, payload: string, hasEnded: boolean): Promise<string> {
        const { sid, metadata, expectedVersion } = JSON.parse(payload);
        const record = (await this.seal.open(metadata)) as Metadata;
        const version = expectedVersion + 1;
        const { permissionMode, modelMode, effortLevel, draft, draftUpdatedAt } = record;
        const name = this.names.get(sid);
        const written = { permissionMode, modelMode, effortLevel };
        const lost = this.words.get(sid)?.write(phone.name, version, written, this.now(), hasEnded);
        if (lost) this.complain(`${phone.name} writes ${permissionMode} for ${name}, where ${lost} was chosen since`);
        const modes = draft && {
            permissionMode: draft.permissionMode,
            modelMode: `${draft.providerId}:${draft.modelId}`,
            effortLevel: draft.effort,
        };
        this.drafts.get(sid)?.write(phone.name, version, draftUpdatedAt ?? 0, modes ?? null);
        return `${modes?.permissionMode ?? permissionMode} for ${name} (${version})`;
    }

    async hear(phone: ModePhone, { source, payload, text }: Arrival): Promise<void> {
        const said = JSON.parse(text || '{}');
        if (source === 'update-metadata') {
            const { sid, expectedVersion } = JSON.parse(payload!);
            this.hearRecord(phone, sid, said.result === 'success' ? expectedVersion + 1 : said.version);
        } else if (source === 'update' && said.body.t === 'update-session') {
            const { id, metadata, agentState } = said.body;
            if (metadata) this.hearRecord(phone, id, metadata.version);
            const isNext = agentState && this.words.get(id)?.hearState(phone.name, agentState.version);
            if (agentState) await this.hearState(phone, id, agentState.value, isNext === true);
        } else if (source === 'update' && said.body.t === 'new-message') {
            const { sid, message } = said.body;
            const isSeen = phone.viewed?.id === sid && phone.app.storage.getState().sessionMessages[sid]?.isLoaded;
            await this.hearMessages(phone, sid, [message], isSeen === true);
        } else if (source.endsWith('/v1/sessions')) {
            for (const { id, metadataVersion } of said.sessions) this.hearRecord(phone, id, metadataVersion);
            for (const { id, agentState } of said.sessions) await this.hearState(phone, id, agentState, false);
        } else if (source.includes('/messages') && said.messages?.[0]?.content) {
            const id = new URL(source).pathname.split('/')[3]!;
            await this.hearMessages(phone, id, said.messages, false);
        }
    }

    private hearRecord(phone: ModePhone, id: string, version: number): void {
        this.refereeOf(id).hear(phone.name, version, this.now());
    }

    private async hearState(phone: ModePhone, id: string, sealed: string, isLive: boolean): Promise<void> {
        const state = (await this.seal.open(sealed)) as AgentState;
        const words = this.words.get(id);
        for (const [requestId, { tool, mode = 'default' }] of Object.entries(state.completedRequests ?? {})) {
            const isOwn = this.allowed.some(
                (answer) => answer.by === phone && answer.requestId === requestId && answer.mode === mode,
            );
            const isPlan = tool === 'ExitPlanMode';
            // If the agent may now edit without asking, the other phones learn that only from the record.
            if (isOwn || (isLive && isPlan)) words?.hearAgent(phone.name, `allowed ${requestId}`, this.now());
            else if (isPlan) words?.mayHearAgent(phone.name, `allowed ${requestId}`, this.now());
        }
        for (const requestId of Object.keys(state.requests ?? {})) this.hearLater(phone, id, requestId);
    }

    private async hearMessages(phone: ModePhone, id: string, messages: StoredMessage[], isLive: boolean) {
        const records = await this.seal.openAll(messages.map(({ content }) => content.c));
        for (const record of records as TranscriptRecord[]) {
            const { data } = record.content as { data?: { message?: { content?: { id?: string }[] } } };
            for (const block of data?.message?.content ?? []) {
                if (block.id && isLive) this.hearLater(phone, id, block.id);
                else if (block.id) this.words.get(id)?.mayHearAgent(phone.name, block.id, this.now());
            }
        }
    }

    /**
     * The phone gets some time to fetch the messages before this call. If somebody has sent a message in another mode
     * since, the phone need not follow the agent any more.
     */
    private hearLater(phone: ModePhone, id: string, callId: string): void {
        const words = this.words.get(id);
        words?.mayHearAgent(phone.name, callId, this.now());
        setTimeout(() => {
            if (phone.viewed?.id !== id || phone.network.isDown) return;
            if (!words?.isAnswered(callId)) words?.hearAgent(phone.name, callId, this.now());
        }, NOTICE_MS);
    }

    // --- What must be so

    /** The relay has received a message. */
    checkMessage(id: string, text: string, meta: MessageModes): void {
        const sent = this.sent.get(text)!;
        sent.arrivedAt = this.now();
        this.words.get(id)?.send(meta.permissionMode, this.now());
        const model = meta.modelProviderId ? `${meta.modelProviderId}:${meta.model}` : meta.model;
        const bears = { permissionMode: meta.permissionMode, modelMode: model, effortLevel: meta.effort };
        for (const kind of KINDS) {
            if (bears[kind] === undefined && !sent.isChosen[kind]) continue;
            if ((bears[kind] ?? '') === sent.shown[kind]) continue;
            const name = this.names.get(id);
            this.complain(`"${text}" to ${name} bears ${bears[kind]}; its composer showed ${sent.shown[kind]}`);
        }
    }

    /** Checks the composer that is on the phone's screen. */
    checkComposer(phone: ModePhone): void {
        const { viewed: session } = phone;
        if (!session) return;
        const referee = this.refereeOf(session.id);
        const shown = phone.shown(session);
        for (const kind of KINDS) {
            const right = referee.rightFor(phone.name, kind);
            const hasNone = kind === 'effortLevel' && shown[kind] === '';
            const key = `${phone.name} ${session.id} ${kind}`;
            const isLast = this.words.get(session.id)?.isLastChoice(kind, shown[kind]);
            if (!right || right.has(shown[kind]) || isLast || hasNone) {
                this.wrongSince.delete(key);
                continue;
            }
            const since = this.wrongSince.get(key) ?? this.now();
            this.wrongSince.set(key, since);
            if (this.now() < since + GLANCE_MS) continue;
            const expected = [...right].join(' or ');
            this.complain(`${phone.name} shows ${shown[kind]} in ${this.names.get(session.id)}, not ${expected}`);
            referee.accept(phone.name, kind, shown[kind]);
        }
    }

    private refereeOf(id: string): LastWord | LastDraft {
        return this.words.get(id) ?? this.drafts.get(id)!;
    }
}
