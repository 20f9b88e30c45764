import { createStore } from 'zustand/vanilla';
import { decodeBase64 } from '@/encryption/base64';
import type { AudioPlayer, CreateAudioPlayer } from '@/platform/media/audioPlayer.types';
import type { Files } from '@/platform/storage/files.types';
import { errorMessage } from '@/utils/errors/errorMessage';
import type { ResultVoiceState } from '@/wire/resultVoice';
import {
    pickVoiceContainer,
    shouldAutoplayResultVoice,
    type VoicePlayback,
    type VoicePlaybackEvent,
    voiceContentFingerprint,
    voicePlaybackReducer,
} from './resultVoice';

/** Plays the spoken summaries of one session's view, from a file in the cache. */
export class ResultVoicePlayer {
    readonly playback = createStore<VoicePlayback>(() => 'idle');
    private hasBeenSeen = false;
    private lastKey: string | null = null;
    /** Counts the clips. An older clip that is still being prepared has no effect any more. */
    private loads = 0;
    /** The clip plays as soon as it is prepared, unless it is paused before. */
    private startsByItself = false;
    private player: AudioPlayer | null = null;
    private file: string | null = null;

    constructor(
        private readonly files: Pick<Files, 'cacheDirectory' | 'write' | 'delete'>,
        private readonly createPlayer: CreateAudioPlayer,
    ) {}

    /**
     * Takes the clip that the session holds while it is shown. A clip that was there at the first call never plays by
     * itself.
     */
    show(clip: ResultVoiceState | null, wantsAutoplay: boolean): void {
        const isNews = this.hasBeenSeen;
        this.hasBeenSeen = true;
        if (!clip) return;
        const fingerprint = voiceContentFingerprint(clip);
        const key = `${clip.ref}:${fingerprint}`;
        if (key === this.lastKey) return;
        this.startsByItself = isNews && shouldAutoplayResultVoice(wantsAutoplay, key, this.lastKey);
        this.release();
        this.lastKey = key;
        this.apply({ type: 'load' });
        void this.load(clip, fingerprint);
    }

    readonly play = (): void => {
        const state = this.playback.getState();
        if (state !== 'paused' && state !== 'ended') return;
        this.apply({ type: 'play' });
        void this.start(state === 'ended');
    };

    readonly pause = (): void => {
        this.startsByItself = false;
        if (this.playback.getState() !== 'playing') return;
        try {
            this.player?.pause();
            this.apply({ type: 'pause' });
        } catch {
            // If the player fails to pause, the clip goes on playing, and the state still says so.
        }
    };

    readonly release = (): void => {
        this.loads++;
        this.lastKey = null;
        this.player?.release();
        this.player = null;
    };

    private async load(clip: ResultVoiceState, fingerprint: string): Promise<void> {
        const { loads, files } = this;
        try {
            if (!files.cacheDirectory) throw new Error('There is no cache');
            const { b64, extension } = pickVoiceContainer('android', clip.audio);
            const file = `${files.cacheDirectory}result-voice-${clip.ref.replace(/[^\w-]/g, '_')}-${fingerprint}.${extension}`;
            await files.write(file, new Uint8Array(decodeBase64(b64)));
            if (loads !== this.loads) return;
            this.player = this.createPlayer(file, {
                end: () => this.apply({ type: 'ended' }),
                failure: (message) => this.fail(loads, 'play', new Error(message)),
            });
            if (this.file && this.file !== file) files.delete(this.file).catch(() => {});
            this.file = file;
            this.apply({ type: 'loaded', autoplay: this.startsByItself });
            if (this.startsByItself) void this.start(false);
        } catch (error) {
            this.fail(loads, 'prepare', error);
        }
    }

    private async start(fromTheStart: boolean): Promise<void> {
        const { loads, player } = this;
        try {
            if (fromTheStart) await player?.rewind();
            if (loads === this.loads && this.playback.getState() === 'playing') await player?.play();
        } catch (error) {
            this.fail(loads, 'play', error);
        }
    }

    private fail(loads: number, step: 'prepare' | 'play', error: unknown): void {
        if (loads !== this.loads) return;
        console.log(`[voice-result] ${step} failed:`, errorMessage(error, 'unknown'));
        this.apply({ type: 'error' });
    }

    private apply(event: VoicePlaybackEvent): void {
        this.playback.setState((state) => voicePlaybackReducer(state, event), true);
    }
}
