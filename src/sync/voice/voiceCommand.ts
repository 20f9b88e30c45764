import { createStore } from 'zustand/vanilla';
import type { Recorder } from '@/platform/media/microphone.types';
import type { Clock } from '@/utils/async/time';
import { errorMessage } from '@/utils/errors/errorMessage';
import {
    base64ByteLength,
    buildVoiceCommandPayload,
    isAccidentalRecording,
    mapVoiceRpcErrorToKey,
    parseVoiceTranscribeResponse,
    VOICE_COMMAND_MAX_DURATION_MS,
    VOICE_COMMAND_NEARING_LIMIT_S,
    type VoiceCommandPayload,
    VoiceCommandPayloadError,
    type VoiceErrorKey,
} from './voiceCommandPayload';

const SAMPLE_RATE = 44_100;
const MODEL_RETRY_MS = 10_000;
const MODEL_RETRIES = 30;

interface VoiceCommandState {
    status: 'idle' | 'recording' | 'sending' | 'waitingModel' | 'result' | 'error';
    transcript: string | null;
    /** The session that was shown when the request went out. */
    transcriptSessionId: string | null;
    requiresUserCheck: boolean;
    errorKey: VoiceErrorKey | null;
    recordingSeconds: number;
    /** By a finger, whose lifting ends the recording. One that began by itself takes a tap. */
    isHeld: boolean;
}

const IDLE: VoiceCommandState = {
    status: 'idle',
    transcript: null,
    transcriptSessionId: null,
    requiresUserCheck: false,
    errorKey: null,
    recordingSeconds: 0,
    isHeld: false,
};

export interface VoiceCommandServices {
    clock: Clock;
    recorder: Recorder;
    requestPermission(): Promise<{ granted: boolean }>;
    readBase64(file: string): Promise<string>;
    /** Never fails. */
    deleteFile(file: string): void;
    call(machineId: string, method: 'voice-transcribe', payload: VoiceCommandPayload): Promise<unknown>;
    newId(): string;
    onNearingLimit(): void;
}

/** Hold to talk: records while the button is held, and has the session's computer write down what was said. */
export class VoiceCommand {
    readonly state = createStore<VoiceCommandState>(() => IDLE);
    private target: { machineId: string | null; sessionId: string | null } = { machineId: null, sessionId: null };
    /** Whatever was begun under an earlier number comes to nothing. */
    private generation = 0;
    private starting: { isCancelled: boolean } | null = null;
    private startedAt = 0;
    private timers: unknown[] = [];
    /** The recorder takes no new recording before the last one has ended. */
    private stopped: Promise<unknown> = Promise.resolve();

    constructor(private readonly services: VoiceCommandServices) {}

    aimAt(machineId: string | null, sessionId: string | null): void {
        this.target = { machineId, sessionId };
    }

    readonly startRecording = (): void => this.begin(true);

    readonly startByItself = (): void => this.begin(false);

    /** The held button has gone, as when the phone is turned. */
    readonly loseFinger = (): void => this.state.setState({ isHeld: false });

    /** Who writes instead does not want to send what the microphone hears as well. */
    readonly dropUnheld = (): void => {
        if (!this.state.getState().isHeld) this.cancelRecording();
    };

    readonly releaseMic = (): void => {
        if (this.status === 'recording') void this.stopAndSend();
        else if (this.starting) this.starting.isCancelled = true;
    };

    readonly cancelRecording = (): void => {
        if (this.status === 'recording' || this.starting) this.reset();
    };

    /** Drops whatever is under way, a start that still waits for its permission included. */
    readonly reset = (): void => {
        this.generation++;
        this.clearTimers();
        if (this.starting) this.starting.isCancelled = true;
        if (this.status === 'recording') this.discardRecording();
        this.state.setState(IDLE, true);
    };

    private get status() {
        return this.state.getState().status;
    }

    private begin(isHeld: boolean): void {
        if (this.status === 'recording' || this.status === 'sending' || this.starting) return;
        this.reset();
        this.state.setState({ isHeld });
        if (this.target.machineId) void this.start();
        else this.fail('errorInternal');
    }

    private async start(): Promise<void> {
        const { recorder, clock, requestPermission } = this.services;
        const starting = { isCancelled: false };
        this.starting = starting;
        try {
            const { granted } = await requestPermission();
            await this.stopped;
            if (starting.isCancelled) return;
            if (!granted) return this.fail('errorPermission');
            await recorder.prepare();
            if (starting.isCancelled) return this.discardRecording();
            recorder.record();
            this.startedAt = clock.now();
            this.after(1_000, () => this.tick());
            this.after(VOICE_COMMAND_MAX_DURATION_MS, () => void this.stopAndSend());
            // Last, since a listener may answer it with a reset.
            this.state.setState({ status: 'recording' });
        } catch (error) {
            console.log('[voice-command] start failed:', errorMessage(error, 'unknown'));
            this.discardRecording();
            if (!starting.isCancelled) this.fail('errorInternal');
        } finally {
            this.starting = null;
        }
    }

    private tick(): void {
        const recordingSeconds = this.state.getState().recordingSeconds + 1;
        this.state.setState({ recordingSeconds });
        if (recordingSeconds === VOICE_COMMAND_NEARING_LIMIT_S) this.services.onNearingLimit();
        this.after(1_000, () => this.tick());
    }

    private stopRecorder(): Promise<string | null> {
        const file = this.services.recorder.stop();
        this.stopped = file.catch(() => {});
        return file;
    }

    private discardRecording(): void {
        this.stopRecorder().then(
            (file) => file && this.services.deleteFile(file),
            () => {},
        );
    }

    private async stopAndSend(): Promise<void> {
        const { generation } = this;
        const durationMs = this.services.clock.now() - this.startedAt;
        this.clearTimers();
        const stopping = this.stopRecorder();
        this.state.setState({ status: 'sending' });
        try {
            const payload = await this.takeRecording(await stopping, durationMs);
            if (generation !== this.generation) return;
            if (!payload) return this.reset();
            if ((await this.transcribe(payload, generation)) === 'done') return;
            this.state.setState({ status: 'waitingModel' });
            this.retryLater(payload, 1);
        } catch (error) {
            if (generation !== this.generation) return;
            const reason = error instanceof VoiceCommandPayloadError ? error.reason : null;
            if (reason === 'audio_empty') return this.reset();
            if (reason === 'audio_too_large') return this.fail('errorTooLarge');
            console.log('[voice-command] send failed:', errorMessage(error, 'unknown'));
            this.fail('errorNetwork');
        }
    }

    /** Null for a recording that nobody meant. Either way no file stays. */
    private async takeRecording(file: string | null, durationMs: number): Promise<VoiceCommandPayload | null> {
        if (!file) return null;
        const { readBase64, deleteFile, newId } = this.services;
        try {
            if (isAccidentalRecording(durationMs)) return null;
            const audioBase64 = await readBase64(file);
            const byteLength = base64ByteLength(audioBase64);
            return buildVoiceCommandPayload({
                msgId: newId(),
                audioBase64,
                byteLength,
                durationMs,
                sampleRate: SAMPLE_RATE,
            });
        } finally {
            deleteFile(file);
        }
    }

    private async transcribe(payload: VoiceCommandPayload, generation: number): Promise<'done' | 'model-wait'> {
        const { machineId, sessionId } = this.target;
        if (!machineId) throw new Error('machine_unavailable');
        const answer = parseVoiceTranscribeResponse(await this.services.call(machineId, 'voice-transcribe', payload));
        if (generation !== this.generation) return 'done';
        if (answer.ok) {
            const { text: transcript, requires_user_check: requiresUserCheck } = answer.transcript;
            if (transcript.trim() === '') this.reset();
            else
                this.state.setState({
                    status: 'result',
                    transcript,
                    transcriptSessionId: sessionId,
                    requiresUserCheck,
                });
            return 'done';
        }
        const key = mapVoiceRpcErrorToKey(answer.error, answer.message);
        if (key === 'errorModelMissing') return 'model-wait';
        this.fail(key);
        return 'done';
    }

    /** The computer is still fetching its speech model. A request that fails counts as one more wait. */
    private retryLater(payload: VoiceCommandPayload, attempt: number): void {
        const { generation } = this;
        this.after(MODEL_RETRY_MS, async () => {
            const outcome = await this.transcribe(payload, generation).catch((error: unknown) => {
                console.log('[voice-command] model-wait retry failed:', errorMessage(error, 'unknown'));
            });
            if (outcome === 'done' || generation !== this.generation) return;
            if (attempt >= MODEL_RETRIES) this.fail('errorModelMissing');
            else this.retryLater(payload, attempt + 1);
        });
    }

    private fail(errorKey: VoiceErrorKey): void {
        this.state.setState({ status: 'error', errorKey });
    }

    private after(milliseconds: number, run: () => void): void {
        this.timers.push(this.services.clock.setTimeout(run, milliseconds));
    }

    private clearTimers(): void {
        for (const timer of this.timers.splice(0)) this.services.clock.clearTimeout(timer);
    }
}
