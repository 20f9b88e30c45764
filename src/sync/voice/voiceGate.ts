import { createStore } from 'zustand/vanilla';
import type { Clock } from '@/utils/async/time';
import { summarizeError } from '@/utils/errors/errorSummary';
import type { VoiceGateCheckPending, VoiceGateDecision } from '@/wire/voice';
import {
    buildGateCheckParams,
    buildGateRespondParams,
    confirmRemainingSeconds,
    mapFinalToNoticeKey,
    parseGateCheckResponse,
    parseGateRespondResponse,
    parseGateStatusResponse,
    type TerminalKind,
} from './gateRecords';

export const EXEC_CONFIRM_POLL_INTERVAL_MS = 5_000;
const TICK_MS = 1_000;
const NOTICE_MS = 2_500;

export interface Instruction {
    sessionId: string;
    text: string;
}

/** An instruction that the computer holds until the user decides. */
export interface PendingConfirmation extends Instruction {
    ref: string;
    ruleId: string;
    summary: string;
    detail: string;
    sessionBypassAllowed: boolean;
    /** The time at which the gate refuses by itself. */
    deadlineMs: number;
}

interface TerminalNotice {
    kind: TerminalKind;
    detail: string;
    /** Only for an instruction that was approved but not sent. */
    retry?: Instruction;
}

export interface VoiceGateState {
    pending: PendingConfirmation | null;
    terminal: TerminalNotice | null;
    submitting: boolean;
    remainingSeconds: number;
}

/** "left": the instruction was not sent, because the user had left the session and would not have seen it. */
export type GateOutcome = 'sent' | 'send-failed' | 'pending' | 'deny-pending-exists' | 'failed' | 'left';

export interface VoiceGateServices {
    clock: Clock;
    call(machineId: string, method: `voice-gate-${'check' | 'respond' | 'status'}`, params: object): Promise<unknown>;
    /** Resolves to whether the session has taken the text. */
    send(sessionId: string, text: string): Promise<boolean>;
    /** Takes an instruction that was not sent although the user has not refused it. */
    giveBack(words: Instruction): void;
    newId(): string;
}

const QUIET: VoiceGateState = { pending: null, terminal: null, submitting: false, remainingSeconds: 0 };

/** The phone's side of the gate on the computer, which lets harmless spoken instructions through and holds the others. */
export class VoiceGate {
    readonly state = createStore<VoiceGateState>(() => QUIET);
    private machineId: string | null = null;
    /** Raised when the session is left. Answers to earlier calls then change nothing that is shown. */
    private lifetime = 0;
    private countdown: unknown;
    private noticeTimer: unknown;
    /** The instruction that the user has refused last. The gate may not have heard of the refusal. */
    private rejected: PendingConfirmation | null = null;
    /** Instructions that were given back already. Several late answers may report the end of the same instruction. */
    private readonly returned = new WeakSet<PendingConfirmation>();
    private retried: TerminalNotice | null = null;

    constructor(private readonly services: VoiceGateServices) {}

    aimAt(machineId: string | null): void {
        if (this.machineId && machineId !== this.machineId) this.close();
        this.machineId = machineId;
    }

    /**
     * Called when the session is left. Refuses an open instruction: the gate asks about one at a time and would not
     * take the next.
     */
    readonly close = (): void => {
        const { pending } = this.state.getState();
        if (pending) {
            void this.respond(pending, 'reject');
            this.giveBackUnrefused(pending);
        }
        this.giveBackUnsent();
        this.lifetime++;
        this.hold(null);
        this.dismissTerminal();
        this.state.setState(QUIET, true);
    };

    readonly gateSubmit = async (sessionId: string, text: string): Promise<GateOutcome> => {
        const { machineId, lifetime, services } = this;
        if (!machineId) return 'failed';
        const hasLeft = () => lifetime !== this.lifetime;
        try {
            const params = buildGateCheckParams({ sessionId, msgId: services.newId(), text });
            const answer = parseGateCheckResponse(await services.call(machineId, 'voice-gate-check', params));
            if (hasLeft()) {
                if (answer.kind === 'pending') void this.respond(answer.pending, 'reject', machineId);
                return 'left';
            }
            if (answer.kind === 'allow') {
                if (await services.send(sessionId, text)) return 'sent';
                return hasLeft() ? 'left' : 'send-failed';
            }
            if (answer.kind !== 'pending')
                return answer.kind === 'deny' && answer.code === 'CONFIRM_DENIED' ? 'deny-pending-exists' : 'failed';
            const { pending: earlier, submitting } = this.state.getState();
            this.hold(this.confirmationOf(answer.pending, { sessionId, text }));
            // The gate holds one instruction at a time. Since it has taken a new one, the earlier one has ended there,
            // and the phone has not heard of it yet.
            if (earlier && !submitting) this.giveBackUnrefused(earlier);
            return 'pending';
        } catch (error) {
            console.log('[voice-exec-confirm] gate check failed:', summarizeError(error));
            return hasLeft() ? 'left' : 'failed';
        }
    };

    /** If the call fails, the confirmation stays, to be decided again. */
    readonly respondDecision = async (decision: VoiceGateDecision): Promise<void> => {
        const { lifetime } = this;
        const pending = this.beginDecision(decision);
        if (!pending) return;
        const answer = await this.respond(pending, decision);
        if (lifetime !== this.lifetime) {
            // Leaving the session gives back the instruction that is shown then. If a newer instruction had replaced
            // this one by that time, this one is still to be given back.
            if (decision !== 'reject') this.giveBackUnrefused(pending);
            return;
        }
        if (answer?.status === 'approved' && decision !== 'reject') {
            this.letGo(pending);
            const isSent = await this.send(pending);
            if (lifetime !== this.lifetime) {
                if (!isSent) this.services.giveBack(pending);
                return;
            }
            const isOnlyOnce = decision === 'approve_session' && answer.session_registered === false;
            if (isSent) this.tell({ kind: isOnlyOnce ? 'approved-no-session' : 'approved', detail: pending.detail });
            else this.tellNotSent(pending);
        } else if (answer) this.tellDenied(pending, answer.reason);
        else if (this.state.getState().pending !== pending) this.giveBackUnrefused(pending);
        this.state.setState({ submitting: false });
    };

    /** Takes the instruction back so that it can be edited, without waiting for the gate. Returns whether it did. */
    readonly modifyInstruction = (): boolean => {
        const { lifetime } = this;
        const pending = this.beginDecision('reject');
        if (!pending) return false;
        this.hold(null);
        this.services.giveBack(pending);
        void this.respond(pending, 'reject').then(() => {
            if (lifetime === this.lifetime) this.state.setState({ submitting: false });
        });
        return true;
    };

    readonly retrySend = async (): Promise<void> => {
        const { lifetime } = this;
        const { terminal } = this.state.getState();
        if (!terminal?.retry || this.retried) return;
        this.retried = terminal;
        const isSent = await this.send(terminal.retry);
        if (isSent && lifetime === this.lifetime) this.tell({ kind: 'approved', detail: terminal.detail });
        this.retried = null;
        if (!isSent && this.state.getState().terminal !== terminal) this.services.giveBack(terminal.retry);
    };

    readonly dismissTerminal = (): void => {
        this.services.clock.clearTimeout(this.noticeTimer);
        this.state.setState({ terminal: null });
    };

    private confirmationOf(held: VoiceGateCheckPending, instruction: Instruction): PendingConfirmation {
        const { ref, rule_id: ruleId, summary, detail, session_bypass_allowed: sessionBypassAllowed } = held;
        const deadlineMs = this.services.clock.now() + held.timeout_s * 1_000;
        return { ...instruction, ref, ruleId, summary, detail, sessionBypassAllowed, deadlineMs };
    }

    private beginDecision(decision: VoiceGateDecision): PendingConfirmation | null {
        const { pending, submitting } = this.state.getState();
        if (!pending || submitting || !this.machineId) return null;
        this.rejected = decision === 'reject' ? pending : null;
        this.state.setState({ submitting: true });
        return pending;
    }

    /** Null if no answer about this instruction came. */
    private async respond(
        { ref }: Pick<PendingConfirmation, 'ref'>,
        decision: VoiceGateDecision,
        machineId = this.machineId ?? '',
    ) {
        try {
            const params = buildGateRespondParams(ref, decision);
            const answer = parseGateRespondResponse(await this.services.call(machineId, 'voice-gate-respond', params));
            return answer?.ref === ref ? answer : null;
        } catch {
            return null;
        }
    }

    private async send({ sessionId, text }: Instruction): Promise<boolean> {
        try {
            return await this.services.send(sessionId, text);
        } catch {
            return false;
        }
    }

    private hold(pending: PendingConfirmation | null): void {
        this.services.clock.clearTimeout(this.countdown);
        this.state.setState({ pending });
        if (pending) this.count(pending, 0);
    }

    private letGo(pending: PendingConfirmation): void {
        if (this.state.getState().pending === pending) this.hold(null);
    }

    /** Counts the seconds down. Asks the gate now and then, and every second once the time is up. */
    private count(pending: PendingConfirmation, elapsedMs: number): void {
        const { clock } = this.services;
        const remainingSeconds = confirmRemainingSeconds(pending.deadlineMs, clock.now());
        this.state.setState({ remainingSeconds });
        this.countdown = clock.setTimeout(() => this.count(pending, elapsedMs + TICK_MS), TICK_MS);
        if (elapsedMs > 0 && (remainingSeconds === 0 || elapsedMs % EXEC_CONFIRM_POLL_INTERVAL_MS === 0))
            void this.poll(pending);
    }

    private async poll(pending: PendingConfirmation): Promise<void> {
        if (!this.machineId) return;
        const { ref } = pending;
        const answer = await this.services
            .call(this.machineId, 'voice-gate-status', { ref })
            .then(parseGateStatusResponse, () => null);
        const { pending: shown, submitting } = this.state.getState();
        if (answer?.ref !== ref || answer.status === 'pending' || shown !== pending) return;
        if (answer.status === 'denied') return this.tellDenied(pending, answer.reason);
        // The answer to the decision is still on its way, and sends the instruction.
        if (submitting) return;
        // The gate has approved, but that answer was lost, so nothing was sent. The user may also have refused since.
        if (this.rejected === pending) this.tellDenied(pending, 'rejected');
        else this.tellNotSent(pending);
    }

    private tellDenied(pending: PendingConfirmation, reason: string | undefined): void {
        const kinds: Partial<Record<string, TerminalKind>> = {
            statusTimeout: 'timeout',
            statusInvalidated: 'invalidated',
        };
        this.letGo(pending);
        this.giveBackUnrefused(pending);
        this.tell({ kind: kinds[mapFinalToNoticeKey('denied', reason)] ?? 'denied', detail: pending.detail });
    }

    private tellNotSent(pending: PendingConfirmation): void {
        const { sessionId, text, detail } = pending;
        this.letGo(pending);
        this.tell({ kind: 'send-failed', detail, retry: { sessionId, text } });
    }

    private giveBackUnrefused(pending: PendingConfirmation): void {
        if (this.rejected === pending || this.returned.has(pending)) return;
        this.returned.add(pending);
        this.services.giveBack(pending);
    }

    /** Called when a notice goes, and with it the button to send its instruction again. */
    private giveBackUnsent(): void {
        const { terminal } = this.state.getState();
        if (terminal?.retry && terminal !== this.retried) this.services.giveBack(terminal.retry);
    }

    private tell(terminal: TerminalNotice): void {
        const { clock } = this.services;
        this.giveBackUnsent();
        clock.clearTimeout(this.noticeTimer);
        this.state.setState({ terminal });
        if (!terminal.retry) this.noticeTimer = clock.setTimeout(this.dismissTerminal, NOTICE_MS);
    }
}
