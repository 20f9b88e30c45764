import { z } from 'zod';
import { filledText, number, optionalFlag, optionalText, positiveInteger } from './fields';

/** The same Opus audio in two files: Ogg and Core Audio Format, each in base64. */
export const ResultVoiceAudioSchema = z.object({
    codec: z.literal('opus'),
    sample_rate: positiveInteger,
    bitrate_kbps: positiveInteger,
    ogg_b64: filledText,
    caf_b64: filledText,
});

/** The spoken summary of an agent's last result, as its session's agent state carries it. */
export const ResultVoiceStateSchema = z.object({
    ref: filledText,
    /** The words that are spoken. */
    text: filledText,
    duration_ms: number.min(0),
    engine: optionalText,
    fallback: optionalFlag,
    audio: ResultVoiceAudioSchema,
});
export type ResultVoiceState = z.infer<typeof ResultVoiceStateSchema>;

/** The schema for received values. The rules are the same. */
export const ResultVoiceStateInboundSchema = ResultVoiceStateSchema;
