import { random } from '@/platform/cryptography/random';
import type {
    VoiceGateCheckResponse,
    VoiceGateDecision,
    VoiceGateRespondResponse,
    VoiceGateStatusResponse,
} from '@/wire/voice';

export type GatePlan = 'byText' | 'allow' | 'deny' | { pendingSeconds: number };

interface Confirmation {
    ref: string;
    sessionId: string;
    rule: string;
    endsAt: number;
    timer: NodeJS.Timeout;
    outcome: { status: 'approved' } | { status: 'denied'; reason: 'rejected' | 'timeout' } | null;
}

const RULES: [RegExp, string][] = [
    [/\b(delete|remove|erase|drop|wipe)\b/i, 'data-destruct'],
    [/\b(shut ?down|reboot|restart)\b/i, 'sys-control'],
    [/\b(password|credential|account)\b/i, 'cred-account'],
    [/\b(pay|buy|transfer)\b/i, 'funds'],
    [/\b(publish|post|send to all)\b/i, 'broadcast'],
];
const DEFAULT_SECONDS = 30;

/**
 * Decides whether a spoken instruction may reach an agent. Asks the user about risky ones, one at a time, and refuses
 * if nobody answers in time.
 */
export class VoiceGate {
    plan: GatePlan = 'byText';
    /** What happens if the user approves a rule for the whole session. */
    bypass: 'registered' | 'unregistered' | 'forbidden' = 'registered';

    private open: Confirmation | null = null;
    private readonly known = new Map<string, Confirmation>();
    /** The rules that the user has approved for a whole session. Each entry is a session id, a space and a rule. */
    private readonly bypasses = new Set<string>();

    /** The confirmation that waits for its answer. */
    get pending(): { ref: string } | null {
        return this.open;
    }

    check(sessionId: string, text: string): VoiceGateCheckResponse {
        if (this.open) {
            return { decision: 'deny', code: 'CONFIRM_DENIED', message: 'Another confirmation is open' };
        }
        if (this.plan === 'deny') {
            return { decision: 'deny', code: 'INTERNAL', message: 'The gate is closed' };
        }
        const rule = RULES.find(([words]) => words.test(text))?.[1];
        if (this.plan === 'allow' || (this.plan === 'byText' && !rule)) {
            return { decision: 'allow', level: /^(show|what|list|read)\b/i.test(text) ? 'readonly' : 'reversible' };
        }
        const matched = rule ?? 'data-destruct';
        if (this.bypasses.has(`${sessionId} ${matched}`)) {
            return { decision: 'allow', level: 'destructive', rule_id: matched, via_session_bypass: true };
        }
        const seconds = typeof this.plan === 'object' ? this.plan.pendingSeconds : DEFAULT_SECONDS;
        return {
            decision: 'pending',
            ref: this.ask(sessionId, matched, seconds),
            risk: 'destructive',
            rule_id: matched,
            summary: 'This may not be undone',
            detail: text,
            timeout_s: seconds,
            session_bypass_allowed: this.bypass !== 'forbidden',
        };
    }

    /** Only the first answer counts. A later one is told how the confirmation ended. */
    respond(ref: string, decision: VoiceGateDecision): VoiceGateRespondResponse {
        const confirmation = this.known.get(ref);
        if (!confirmation) return { ref, status: 'denied', reason: 'unknown' };
        let registered: boolean | undefined;
        if (!confirmation.outcome) {
            if (decision === 'approve_session') registered = this.bypass === 'registered';
            if (registered) this.bypasses.add(`${confirmation.sessionId} ${confirmation.rule}`);
            const approved = decision !== 'reject';
            this.settle(confirmation, approved ? { status: 'approved' } : { status: 'denied', reason: 'rejected' });
        }
        return { ref, ...confirmation.outcome!, ...(registered !== undefined && { session_registered: registered }) };
    }

    status(ref: string): VoiceGateStatusResponse {
        const confirmation = this.known.get(ref);
        if (!confirmation) return { ref, status: 'denied', reason: 'unknown' };
        if (confirmation.outcome) return { ref, ...confirmation.outcome };
        return { ref, status: 'pending', remaining_ms: Math.max(0, confirmation.endsAt - Date.now()) };
    }

    /** Opens a confirmation; only one may be open. */
    ask(sessionId: string, rule: string, seconds: number): string {
        const ref = random.uuid();
        const confirmation: Confirmation = {
            ref,
            sessionId,
            rule,
            endsAt: Date.now() + seconds * 1000,
            timer: setTimeout(() => this.settle(confirmation, { status: 'denied', reason: 'timeout' }), seconds * 1000),
            outcome: null,
        };
        this.known.set(ref, confirmation);
        this.open = confirmation;
        return ref;
    }

    /** Forgets every confirmation, as a restarted computer does. */
    close(): void {
        for (const { timer } of this.known.values()) clearTimeout(timer);
        this.known.clear();
        this.open = null;
    }

    private settle(confirmation: Confirmation, outcome: NonNullable<Confirmation['outcome']>): void {
        clearTimeout(confirmation.timer);
        confirmation.outcome = outcome;
        if (this.open === confirmation) this.open = null;
    }
}
