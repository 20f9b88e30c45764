/*
 * Turns a finished recording into a transcription request, and the computer's raw answer into a
 * transcript or an error key. The base64 is measured first, and that length decides whether a
 * payload can be built. Requests that cannot be built throw, while bad answers come back as values
 * with ok false, whose code is then mapped to a key. Nothing here keeps state between calls.
 */
import type { z } from 'zod';
import { AudioCommandPayloadSchema, VoiceTranscribeResponseInboundSchema } from '@/wire/voice';

/** In bytes of audio, which are fewer than the characters of its base64. */
export const VOICE_COMMAND_MAX_BYTES = 10 * 2 ** 20;
export const VOICE_COMMAND_MAX_DURATION_MS = 30_000;
/**
 * The bound itself counts as meant: 299 ms is dropped, 300 ms is kept.
 */
export const VOICE_COMMAND_MIN_DURATION_MS = 300;
export const VOICE_COMMAND_NEARING_LIMIT_S = 25;
export const VOICE_COMMAND_UNDO_WINDOW_MS = 4_000;

export const isAccidentalRecording = (durationMs: number): boolean => durationMs < VOICE_COMMAND_MIN_DURATION_MS;
export const isNearingRecordingLimit = (seconds: number): boolean => seconds >= VOICE_COMMAND_NEARING_LIMIT_S;

export class VoiceCommandPayloadError extends Error {
    override readonly name = 'VoiceCommandPayloadError';

    constructor(readonly reason: 'invalid_payload' | 'audio_empty' | 'audio_too_large') {
        super(reason);
    }
}

export type VoiceCommandPayload = z.infer<typeof AudioCommandPayloadSchema>;

interface Recording {
    msgId: string;
    audioBase64: string;
    byteLength: number;
    durationMs: number;
    sampleRate: number;
}

export function buildVoiceCommandPayload({
    msgId,
    audioBase64,
    byteLength,
    durationMs,
    sampleRate,
}: Recording): VoiceCommandPayload {
    // Has to be tested by itself: NaN from base64ByteLength compares false with everything, so it
    // would pass both size checks below.
    if (!Number.isFinite(byteLength)) throw new VoiceCommandPayloadError('invalid_payload');
    if (byteLength === 0) throw new VoiceCommandPayloadError('audio_empty');
    if (byteLength > VOICE_COMMAND_MAX_BYTES) throw new VoiceCommandPayloadError('audio_too_large');
    // safeParse does not throw on a mismatch but leaves data undefined, so the caller only ever
    // sees a VoiceCommandPayloadError.
    const { data } = AudioCommandPayloadSchema.safeParse({
        msg_id: msgId,
        codec: 'aac',
        container: 'm4a',
        sample_rate: sampleRate,
        duration_ms: Math.max(0, Math.round(durationMs)),
        audio_b64: audioBase64,
    });
    if (!data) throw new VoiceCommandPayloadError('invalid_payload');
    return data;
}

/** NaN for a text that is not standard base64. */
export function base64ByteLength(text: string): number {
    const padding = text.endsWith('==') ? 2 : Number(text.endsWith('='));
    const isBase64 = !/[^A-Za-z0-9+/]/.test(text.slice(0, text.length - padding));
    // Four characters carry three bytes, less the padding: "TWE=" gives 3 - 1 = 2. Rounding down
    // covers text without padding: "TWE" gives 2 as well. An empty text gives 0, which ends as
    // audio_empty.
    return isBase64 ? Math.floor((text.length * 3) / 4) - padding : Number.NaN;
}

export function parseVoiceTranscribeResponse(raw: unknown) {
    const { data } = VoiceTranscribeResponseInboundSchema.safeParse(raw);
    if (!data) return { ok: false, error: 'INTERNAL', message: 'invalid_response' } as const;
    return 'error' in data
        ? ({ ok: false, error: data.error, message: data.message } as const)
        : ({ ok: true, transcript: data } as const);
}

/**
 * The two added keys come from VoiceCommand itself, not from a code in an answer.
 */
export type VoiceErrorKey = ReturnType<typeof mapVoiceRpcErrorToKey> | 'errorPermission' | 'errorNetwork';

export function mapVoiceRpcErrorToKey(code: string, message?: string) {
    switch (code) {
        // The one key that makes VoiceCommand keep the speech and try again later.
        case 'ASR_MODEL_MISSING':
            return 'errorModelMissing';
        case 'ASR_FAILED':
            return message === 'audio_too_large' ? 'errorTooLarge' : 'errorAudioDecode';
        case 'CLOUD_KEY_INVALID':
            return 'errorKeyInvalid';
        case 'CLOUD_QUOTA_EXCEEDED':
            return 'errorQuota';
        default:
            return 'errorInternal';
    }
}

export const VOICE_TRANSCRIPT_CONFIRM_MODES = ['confirm_always', 'auto_trusted'] as const;

/** A transcript that the computer is unsure of is never sent unseen, whatever the setting. */
export const mustShowConfirmCard = (mode: string, requiresUserCheck: boolean): boolean =>
    requiresUserCheck || mode === 'confirm_always';

/**
 * A mode that is not listed above sends nothing by itself.
 */
export const shouldAutoSendTranscript = (mode: string, requiresUserCheck: boolean): boolean =>
    mode === 'auto_trusted' && !mustShowConfirmCard(mode, requiresUserCheck);
