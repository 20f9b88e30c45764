/*
 * Calls to the gate are built with a parse that throws, so a malformed one fails here at its
 * caller. Answers are parsed with safeParse instead, and one that does not fit the schema becomes
 * null or the kind 'invalid'. The other functions turn outcomes, deny codes and rule ids into text
 * keys, with a default for values they do not list. Nothing here holds state.
 */
import {
    VoiceGateCheckParamsSchema,
    VoiceGateCheckResponseInboundSchema,
    type VoiceGateDecision,
    VoiceGateRespondParamsSchema,
    VoiceGateRespondResponseSchema,
    VoiceGateStatusResponseSchema,
} from '@/wire/voice';

/** Builds the calls to the computer's gate, reads its answers, and finds the texts for its outcomes. */

export function buildGateCheckParams({ sessionId, msgId, text }: { sessionId: string; msgId: string; text: string }) {
    return VoiceGateCheckParamsSchema.parse({ session_id: sessionId, msg_id: msgId, text });
}

export const buildGateRespondParams = (ref: string, decision: VoiceGateDecision) =>
    VoiceGateRespondParamsSchema.parse({ ref, decision });

export function parseGateCheckResponse(raw: unknown) {
    // A failed parse leaves data undefined, so the switch falls to its default and yields
    // 'invalid' rather than an error.
    const { data } = VoiceGateCheckResponseInboundSchema.safeParse(raw);
    switch (data?.decision) {
        case 'allow':
            return { kind: 'allow' } as const;
        case 'pending':
            return { kind: 'pending', pending: data } as const;
        case 'deny':
            return { kind: 'deny', code: data.code, message: data.message } as const;
        default:
            return { kind: 'invalid' } as const;
    }
}

export const parseGateRespondResponse = (raw: unknown) => VoiceGateRespondResponseSchema.safeParse(raw).data ?? null;
export const parseGateStatusResponse = (raw: unknown) => VoiceGateStatusResponseSchema.safeParse(raw).data ?? null;

/**
 * Rounds up, so 0 appears only once the deadline is reached: 4200 ms left give 5, 1 ms gives 1,
 * and a deadline already past gives 0.
 */
export const confirmRemainingSeconds = (deadlineMs: number, nowMs: number): number =>
    Math.max(0, Math.ceil((deadlineMs - nowMs) / 1_000));

/**
 * An approved status wins whatever the reason says. Any other status without one of the three
 * listed reasons reads as denied.
 */
export function mapFinalToNoticeKey(status: string, reason?: string) {
    if (status === 'approved') return 'statusApproved';
    if (reason === 'timeout') return 'statusTimeout';
    if (reason === 'unknown') return 'statusInvalidated';
    return reason === 'invalid_params' ? 'errorInternal' : 'statusDenied';
}

export const mapGateDenyToNoticeKey = (code: string) => (code === 'CONFIRM_DENIED' ? 'pendingExists' : 'errorInternal');

const NOTICE_KEYS = {
    approved: 'statusApproved',
    'approved-no-session': 'statusApprovedNoSession',
    'send-failed': 'statusSendFailed',
    denied: 'statusDenied',
    timeout: 'statusTimeout',
    invalidated: 'statusInvalidated',
} as const;

export type TerminalKind = keyof typeof NOTICE_KEYS;

export const terminalKindToNoticeKey = (kind: TerminalKind) => NOTICE_KEYS[kind];

export const GATE_RULE_WORD_KEYS = [
    'data-destruct',
    'sys-control',
    'cred-account',
    'funds',
    'broadcast',
    'scheduled-destruct',
    'exfil',
] as const;

export const ruleIdToWordKey = (ruleId: string) => GATE_RULE_WORD_KEYS.find((key) => key === ruleId) ?? 'fallback';

export const canShowSessionBypassButton = (allowed: boolean): boolean => allowed;
