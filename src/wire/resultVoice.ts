import { z } from 'zod';

/** The same Opus audio in two files: Ogg and Core Audio Format, each in base64. */
export const ResultVoiceAudioSchema = z.object({
    codec: z.literal('opus'),
    sample_rate: z.int().positive(),
    bitrate_kbps: z.int().positive(),
    ogg_b64: z.string().min(1),
    caf_b64: z.string().min(1),
});

/** The spoken summary of an agent's last result, as its session's agent state carries it. */
export const ResultVoiceStateSchema = z.object({
    ref: z.string().min(1),
    /** The words spoken. */
    text: z.string().min(1),
    duration_ms: z.number().min(0),
    engine: z.string().optional(),
    fallback: z.boolean().optional(),
    audio: ResultVoiceAudioSchema,
});
export type ResultVoiceState = z.infer<typeof ResultVoiceStateSchema>;

/** What a reader checks a received value with: the very same rules. */
export const ResultVoiceStateInboundSchema = ResultVoiceStateSchema;
