/*
 * Holds the rules for playing a spoken result, as pure functions without a player. The reducer
 * moves playback from state to state and returns the state unchanged for an event that does not
 * fit it. The other functions identify a clip, choose its container and decide on autoplay.
 */
import { fnv1a } from '@/utils/strings/fnv1a';
import { type ResultVoiceState, ResultVoiceStateInboundSchema } from '@/wire/resultVoice';

export type VoicePlayback = 'idle' | 'loading' | 'playing' | 'paused' | 'ended' | 'error';

export type VoicePlaybackEvent =
    { type: 'load' | 'play' | 'pause' | 'ended' | 'error' | 'reset' } | { type: 'loaded'; autoplay: boolean };

export function voicePlaybackReducer(state: VoicePlayback, event: VoicePlaybackEvent): VoicePlayback {
    switch (event.type) {
        case 'load':
            return 'loading';
        case 'loaded':
            // A load that finishes after a reset or an error must not bring the clip back.
            if (state !== 'loading') return state;
            return event.autoplay ? 'playing' : 'paused';
        case 'play':
            return state === 'paused' || state === 'ended' ? 'playing' : state;
        case 'pause':
            return state === 'playing' ? 'paused' : state;
        case 'ended':
            return state === 'playing' ? 'ended' : state;
        case 'error':
            return state === 'idle' ? state : 'error';
        case 'reset':
            return 'idle';
    }
}

type Audio = Pick<ResultVoiceState['audio'], 'ogg_b64' | 'caf_b64'>;

/** Tells one clip from another without reading all of its audio. */
export function voiceContentFingerprint({ text, audio }: { text: string; audio: Audio }): string {
    const encoded = audio.ogg_b64 || audio.caf_b64;
    // The length and the last 32 characters stand for the audio, and the null character keeps the
    // text apart from them.
    return fnv1a(`${text}\0${encoded.length}:${encoded.slice(-32)}`);
}

export function pickVoiceContainer(platform: string, audio: Audio): { b64: string; extension: 'caf' | 'ogg' } {
    return platform === 'ios' ? { b64: audio.caf_b64, extension: 'caf' } : { b64: audio.ogg_b64, extension: 'ogg' };
}

/**
 * A lastKey of null differs from every key, so a first clip may play.
 */
export const shouldAutoplayResultVoice = (isWanted: boolean, key: string, lastKey: string | null): boolean =>
    isWanted && key !== lastKey;

export const parseResultVoiceState = (raw: unknown): ResultVoiceState | null =>
    ResultVoiceStateInboundSchema.safeParse(raw).data ?? null;
