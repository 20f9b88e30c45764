/*
 * Checks the rules for voice data at their edges: which recordings are accepted, how an answer
 * becomes an error key, how the window of levels moves, and when a clip plays. All tests but the
 * last call plain functions. The last one drives the player with a fake file store and a fake
 * sound, whose records show what was kept and played.
 */
import { expect, it, vi } from 'vitest';
import type { ResultVoiceState } from '@/wire/resultVoice';
import { voiceContentFingerprint } from './resultVoice';
import { ResultVoicePlayer } from './resultVoicePlayer';
import {
    base64ByteLength,
    buildVoiceCommandPayload,
    mapVoiceRpcErrorToKey,
    parseVoiceTranscribeResponse,
} from './voiceCommandPayload';
import { appendWaveformSample, normalizeMeteringDb, type WaveformSample } from './waveform';

/**
 * Has the largest size that is accepted; one byte more is refused.
 */
const recording = { msgId: 'm', audioBase64: 'AAAA', byteLength: 10_485_760, durationMs: 1234.5, sampleRate: 44_100 };

it.each([
    [{ byteLength: 10_485_761 }, 'audio_too_large'],
    [{ byteLength: base64ByteLength('') }, 'audio_empty'],
    [{ byteLength: base64ByteLength('AA-A') }, 'invalid_payload'],
    [{ durationMs: 300_001 }, 'invalid_payload'],
])('refuses a recording with %j as %s', (changes, reason) => {
    // The unchanged recording must pass first, so that the refusal below comes from the change
    // alone. Its 1234.5 ms are rounded to 1235.
    expect(buildVoiceCommandPayload(recording).duration_ms).toBe(1235);
    expect(() => buildVoiceCommandPayload({ ...recording, ...changes })).toThrow(reason);
});

it('measures base64 by its padding', () => {
    // Four characters hold three bytes, and each `=` takes one away. A lone character holds six
    // bits, too few for a byte.
    expect(['AAAA', 'AAA=', 'AA==', 'A==='].map(base64ByteLength)).toEqual([3, 2, 1, Number.NaN]);
});

it.each([
    [{ error: 'ASR_FAILED', message: 'audio_too_large' }, 'errorTooLarge'],
    [{ error: 'ASR_FAILED' }, 'errorAudioDecode'],
    [{ error: 'ASR_FAILED', text: 'both' }, 'errorInternal'],
    [null, 'errorInternal'],
])('names the answer %j %s', (raw, key) => {
    const answer = parseVoiceTranscribeResponse(raw);
    // An answer taken for a success gives `false` here, which matches no key.
    expect(!answer.ok && mapVoiceRpcErrorToKey(answer.error, answer.message)).toBe(key);
});

it('keeps the newest fifty levels', () => {
    let samples: WaveformSample[] = [];
    for (let count = 0; count < 60; count++) samples = appendWaveformSample(samples, normalizeMeteringDb(-30));
    // Ids 0 to 59 were given, so the last fifty begin at 10.
    expect([samples.length, samples[0], samples.at(-1)?.id]).toEqual([50, { id: 10, level: 0.5 }, 59]);
});

it('plays only what is new, loads no clip twice, and keeps one file', async () => {
    const clip = (ref: string) => ({ ref, text: 'abc', audio: { ogg_b64: 'YWJj', caf_b64: '' } }) as ResultVoiceState;
    expect(voiceContentFingerprint({ text: 'abc', audio: { ogg_b64: 'abc', caf_b64: '' } })).toBe('1c30hy4');
    const held = new Set<string>();
    const play = vi.fn(async () => {});
    const player = new ResultVoicePlayer(
        {
            cacheDirectory: 'cache/',
            write: async (file) => void held.add(file),
            delete: async (file) => void held.delete(file),
        },
        () => ({ play, pause: () => {}, rewind: async () => {}, release: () => {} }),
    );
    const show = async (ref: string, autoplay = true, isPaused = false) => {
        player.show(clip(ref), autoplay);
        if (isPaused) player.pause();
        await expect.poll(player.playback.getState).not.toBe('loading');
        return player.playback.getState();
    };
    // The first clip stays paused despite autoplay. `b` plays once and is not started again, and a
    // pause during loading holds.
    expect([
        await show('a'),
        await show('b'),
        await show('b'),
        await show('paused while it is prepared', true, true),
        await show('../c:', false),
    ]).toEqual(['paused', 'playing', 'playing', 'paused', 'paused']);
    // In the file name, the dots, the slash and the colon of `../c:` each become an underscore.
    expect([play.mock.calls.length, [...held]]).toEqual([
        1,
        [expect.stringMatching(/^cache\/result-voice-___c_-\w+\.ogg$/)],
    ]);
});
