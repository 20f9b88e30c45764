import { z } from 'zod';
import { filledText, flag, number, optionalFlag, optionalText, positiveInteger, text } from './fields';

/**
 * Parameters and answers of the calls that serve voice commands. Parameters are built with the strict schemas, which
 * throw. Answers are read with the forms named "Inbound" where there is one: they take codes that a newer computer
 * may have added.
 */

const message = text.max(512).optional();

// --- voice-transcribe

export const VoiceAudioCodecSchema = z.enum(['opus', 'aac']);
export const VoiceAudioContainerSchema = z.enum(['ogg', 'm4a']);

export const AudioCommandPartSchema = z
    .object({ i: positiveInteger, n: positiveInteger })
    .refine((part) => part.i <= part.n, 'part_i_exceeds_n');

export const AudioCommandPayloadSchema = z.object({
    msg_id: filledText,
    codec: VoiceAudioCodecSchema,
    container: VoiceAudioContainerSchema,
    sample_rate: positiveInteger,
    duration_ms: number.min(0).max(300_000),
    audio_b64: text.max(14_000_000),
    part: AudioCommandPartSchema.optional(),
});

export const VoiceErrorCodeSchema = z.enum([
    /** The recogniser's model is not on the computer yet: ask again later. */
    'ASR_MODEL_MISSING',
    'ASR_FAILED',
    'TTS_FAILED',
    'CLOUD_KEY_INVALID',
    'CLOUD_QUOTA_EXCEEDED',
    'CLOUD_UNAVAILABLE',
    'INTERNAL',
]);

export const TranscriptFinalSchema = z.object({
    ref: text,
    text,
    confidence: number.min(0).max(1),
    /** The user should look at the text before it is sent. */
    requires_user_check: flag,
    engine: optionalText,
    fallback: optionalFlag,
});

export const VoiceRpcErrorSchema = z.object({ error: VoiceErrorCodeSchema, message });
export const VoiceRpcErrorInboundSchema = z.object({ error: text, message });

/** An answer that is both a transcript and an error is refused. The union below would take it for one of the two. */
const unambiguousAnswer = z.unknown().refine((answer) => {
    if (typeof answer !== 'object' || answer === null) return true;
    return !('error' in answer && ('ref' in answer || 'text' in answer));
}, 'ambiguous_response: transcript fields and error are mutually exclusive');

export const VoiceTranscribeResponseSchema = unambiguousAnswer.pipe(
    z.union([TranscriptFinalSchema, VoiceRpcErrorSchema]),
);
export const VoiceTranscribeResponseInboundSchema = unambiguousAnswer.pipe(
    z.union([TranscriptFinalSchema, VoiceRpcErrorInboundSchema]),
);
export type VoiceTranscribeResponse = z.infer<typeof VoiceTranscribeResponseInboundSchema>;

// --- voice-gate-check

export const VoiceGateCheckParamsSchema = z.object({
    session_id: filledText,
    msg_id: filledText,
    text: text.min(1).max(4000),
});

export const VoiceRiskLevelSchema = z.enum(['readonly', 'reversible', 'destructive']);

export const VoiceGateCheckAllowSchema = z.object({
    decision: z.literal('allow'),
    level: VoiceRiskLevelSchema,
    rule_id: optionalText,
    /** The command was let through because the user approved its kind for the whole session. */
    via_session_bypass: optionalFlag,
});

export const VoiceGateCheckPendingSchema = z.object({
    decision: z.literal('pending'),
    ref: text,
    risk: z.literal('destructive'),
    rule_id: text,
    summary: text,
    detail: text,
    /** Seconds until the confirmation expires. */
    timeout_s: positiveInteger,
    session_bypass_allowed: flag,
});
export type VoiceGateCheckPending = z.infer<typeof VoiceGateCheckPendingSchema>;

export const VoiceGateDenyCodeSchema = z.enum(['CONFIRM_DENIED', 'CONFIRM_TIMEOUT', 'INTERNAL']);

export const VoiceGateCheckDenySchema = z.object({
    decision: z.literal('deny'),
    code: VoiceGateDenyCodeSchema,
    message,
});

export const VoiceGateCheckResponseSchema = z.discriminatedUnion('decision', [
    VoiceGateCheckAllowSchema,
    VoiceGateCheckPendingSchema,
    VoiceGateCheckDenySchema,
]);
export const VoiceGateCheckResponseInboundSchema = z.discriminatedUnion('decision', [
    VoiceGateCheckAllowSchema,
    VoiceGateCheckPendingSchema,
    VoiceGateCheckDenySchema.extend({ code: text }),
]);
export type VoiceGateCheckResponse = z.infer<typeof VoiceGateCheckResponseInboundSchema>;

// --- voice-gate-respond, voice-gate-status

export const VoiceGateDecisionSchema = z.enum(['approve_once', 'approve_session', 'reject']);
export type VoiceGateDecision = z.infer<typeof VoiceGateDecisionSchema>;

export const VoiceGateRespondParamsSchema = z.object({ ref: filledText, decision: VoiceGateDecisionSchema });

export const VoiceGateFinalReasonSchema = z.enum(['rejected', 'timeout', 'unknown', 'invalid_params']);

export const VoiceGateRespondResponseSchema = z.object({
    ref: text,
    status: z.enum(['approved', 'denied']),
    reason: VoiceGateFinalReasonSchema.optional(),
    /** The approval now covers the whole session. */
    session_registered: optionalFlag,
});
export type VoiceGateRespondResponse = z.infer<typeof VoiceGateRespondResponseSchema>;

export const VoiceGateStatusParamsSchema = z.object({ ref: filledText });

export const VoiceGateStatusResponseSchema = z.object({
    ref: text,
    status: z.enum(['pending', 'approved', 'denied']),
    reason: VoiceGateFinalReasonSchema.optional(),
    /** Time left until the confirmation expires. */
    remaining_ms: number.min(0).optional(),
});
export type VoiceGateStatusResponse = z.infer<typeof VoiceGateStatusResponseSchema>;
