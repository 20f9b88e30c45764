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
import type { Instruction } from './voiceGate';

const SAMPLE_RATE = 44_100;
const MODEL_RETRY_MS = 10_000;
const MODEL_RETRIES = 30;

interface VoiceCommandState {
    status: 'idle' | 'recording' | 'sending' | 'waitingModel';
    /** What was said and the computer has not written down yet. */
    unwritten: readonly { sessionId: string; text: null }[];
    recordingSeconds: number;
    /** By a finger, whose lifting ends the recording. One that began by itself takes a tap. */
    isHeld: boolean;
}

const IDLE: VoiceCommandState = { status: 'idle', unwritten: [], recordingSeconds: 0, isHeld: false };

const unwritten = ({ sessionId }: Listener) => ({ sessionId, text: null });

/** Who is spoken to. Both are known before anything can be said. */
interface Listener {
    machineId: string;
    sessionId: string;
}

/** What was said, until the computer has written it down. */
interface Speech extends Listener {
    /** Several where its speaker was cut off, and went on. */
    recordings: readonly VoiceCommandPayload[];
    /**
     * One recording, which its speaker has ended. What ended by itself may lack the rest, or be anybody's words; and
     * nobody says again from the start what took several recordings.
     */
    isWhole: boolean;
}

export interface VoiceCommandServices {
    clock: Clock;
    recorder: Recorder;
    requestPermission(): Promise<{ granted: boolean }>;
    readBase64(file: string): Promise<string>;
    /** Never fails. */
    deleteFile(file: string): void;
    call(machineId: string, method: 'voice-transcribe', payload: VoiceCommandPayload): Promise<unknown>;
    /** Tells whether a call that began with it may have been cut off. */
    watchLine(machineId: string): { wasCut(): boolean; end(): void };
    newId(): string;
    onNearingLimit(): void;
    onHeard(words: Instruction, isUnsure: boolean, isWhole: boolean): void;
    /** What was said in a session is lost, or nothing could be said in the first place. */
    onFailed(errorKey: VoiceErrorKey, lostIn: string | null): void;
}

/**
 * Hold to talk: records while the button is held, and has the session's computer write down what was said. That goes on
 * without the screen, and whoever hears of the outcome has to know where its speaker is by then.
 */
export class VoiceCommand {
    readonly state = createStore<VoiceCommandState>(() => IDLE);
    private listener: Listener | null = null;
    /** Whatever was begun under an earlier number comes to nothing. */
    private generation = 0;
    private starting: { isCancelled: boolean } | null = null;
    private recording: (Listener & { startedAt: number }) | null = null;
    private timers: unknown[] = [];
    /** The recorder takes no new recording before the last one has ended. */
    private stopped: Promise<unknown> = Promise.resolve();
    /** Until the computer has its speech model. It rests while something is said in its place. */
    private waiting: Speech | null = null;

    constructor(private readonly services: VoiceCommandServices) {}

    aimAt(machineId: string | null, sessionId: string | null): void {
        this.listener = machineId && sessionId ? { machineId, sessionId } : null;
    }

    readonly startRecording = (): void => this.begin(true);

    readonly startByItself = (): void => this.begin(false);

    /** The held button has gone, as when the phone is turned. */
    readonly loseFinger = (): void => this.state.setState({ isHeld: false });

    /** Who writes instead does not want to send what the microphone hears as well. */
    readonly dropUnheld = (): void => {
        if (!this.state.getState().isHeld) this.cancelRecording();
    };

    /** The finger lifts, also from a tap. */
    readonly releaseMic = (): void => this.end(true);

    /** Nobody can see the microphone any more, or it hears nothing more. */
    readonly endUnseen = (): void => this.end(false);

    readonly cancelRecording = (): void => {
        if (this.starting) this.starting.isCancelled = true;
        if (this.status !== 'recording') return;
        this.discardRecording();
        this.rest();
    };

    /** Drops whatever is under way, a start that still waits for its permission included. */
    readonly reset = (): void => {
        this.waiting = null;
        this.cancelRecording();
        this.rest();
    };

    private get status() {
        return this.state.getState().status;
    }

    private end(isByFinger: boolean): void {
        if (this.status === 'recording') void this.stopAndSend(isByFinger);
        else if (this.starting) this.starting.isCancelled = true;
    }

    private begin(isHeld: boolean): void {
        if (this.status === 'recording' || this.status === 'sending' || this.starting) return;
        this.stopTimers();
        this.state.setState({ isHeld });
        if (this.listener) return void this.start(this.listener);
        this.rest();
        this.services.onFailed('errorInternal', null);
    }

    private async start(listener: Listener): Promise<void> {
        const { recorder, clock, requestPermission, onFailed } = this.services;
        const starting = { isCancelled: false };
        this.starting = starting;
        try {
            const { granted } = await requestPermission();
            await this.stopped;
            if (starting.isCancelled) return;
            if (!granted) return onFailed('errorPermission', null);
            await recorder.prepare(this.endUnseen);
            if (starting.isCancelled) return this.discardRecording();
            recorder.record();
            this.recording = { ...listener, startedAt: clock.now() };
            this.after(1_000, () => this.tick());
            this.after(VOICE_COMMAND_MAX_DURATION_MS, () => void this.stopAndSend(false));
            // Last, since a listener may answer it with an end.
            this.state.setState({ status: 'recording', recordingSeconds: 0 });
        } catch (error) {
            console.log('[voice-command] start failed:', errorMessage(error, 'unknown'));
            this.discardRecording();
            if (!starting.isCancelled) onFailed('errorInternal', null);
        } finally {
            this.starting = null;
            if (this.status !== 'recording' && this.status !== 'sending') this.rest();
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

    private async stopAndSend(isByFinger: boolean): Promise<void> {
        const { recording } = this;
        if (!recording) return;
        this.stopTimers();
        const { generation } = this;
        const { startedAt, ...listener } = recording;
        const durationMs = this.services.clock.now() - startedAt;
        const stopping = this.stopRecorder();
        const { unwritten: before } = this.state.getState();
        this.state.setState({ status: 'sending', unwritten: [...before, unwritten(recording)] });
        try {
            const payload = await this.takeRecording(await stopping, durationMs);
            if (generation !== this.generation) return;
            if (!payload) return this.rest();
            const recordings = [...this.recordingsBefore(listener), payload];
            const speech = { ...listener, recordings, isWhole: isByFinger && recordings.length === 1 };
            if ((await this.transcribe(speech)) === 'done') return;
            this.waiting = speech;
            this.rest();
        } catch (error) {
            if (generation !== this.generation) return;
            const reason = error instanceof VoiceCommandPayloadError ? error.reason : null;
            if (reason === 'audio_empty') return this.rest();
            if (reason === 'audio_too_large') return this.fail('errorTooLarge', listener);
            console.log('[voice-command] send failed:', errorMessage(error, 'unknown'));
            this.fail('errorNetwork', listener);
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

    /** Whoever was cut off, and goes on while that still waits, has not said it anew. */
    private recordingsBefore({ sessionId }: Listener): readonly VoiceCommandPayload[] {
        const { waiting } = this;
        return waiting && !waiting.isWhole && waiting.sessionId === sessionId ? waiting.recordings : [];
    }

    private async transcribe(speech: Speech): Promise<'done' | 'model-wait'> {
        const { generation } = this;
        const { sessionId, recordings } = speech;
        const texts: string[] = [];
        let isUnsure = false;
        let failure: VoiceErrorKey | null = null;
        for (const recording of recordings) {
            const answer = parseVoiceTranscribeResponse(await this.call(speech, recording));
            if (generation !== this.generation) return 'done';
            if (answer.ok) {
                texts.push(answer.transcript.text);
                isUnsure ||= answer.transcript.requires_user_check;
                continue;
            }
            const key = mapVoiceRpcErrorToKey(answer.error, answer.message);
            if (key === 'errorModelMissing') return 'model-wait';
            failure = key;
        }
        const text = texts.join(' ');
        const isBlank = text.trim() === '';
        // Several begin with what was waiting.
        if (!isBlank || this.waiting === speech || recordings.length > 1) this.waiting = null;
        this.rest();
        // Where one of them is lost, the others are not whole.
        if (!isBlank) this.services.onHeard({ sessionId, text }, isUnsure, speech.isWhole && !failure);
        if (failure) this.services.onFailed(failure, sessionId);
        return 'done';
    }

    /** Where the line goes with the call, or the computer, a second one waits for it. The computer knows the recording by its id. */
    private async call({ machineId }: Speech, recording: VoiceCommandPayload): Promise<unknown> {
        const { call, watchLine } = this.services;
        const line = watchLine(machineId);
        try {
            return await call(machineId, 'voice-transcribe', recording);
        } catch (error) {
            if (!line.wasCut()) throw error;
        } finally {
            line.end();
        }
        return call(machineId, 'voice-transcribe', recording);
    }

    /** Nothing is being said any more. What was waiting for the computer goes on doing so. */
    private rest(): void {
        this.stopTimers();
        this.recording = null;
        const { waiting } = this;
        this.state.setState(
            { ...IDLE, ...(waiting && { status: 'waitingModel', unwritten: [unwritten(waiting)] }) },
            true,
        );
        if (waiting) this.retryLater(waiting, 1);
    }

    /** The computer is still fetching its speech model. A request that fails counts as one more wait. */
    private retryLater(speech: Speech, attempt: number): void {
        const { generation } = this;
        this.after(MODEL_RETRY_MS, async () => {
            const outcome = await this.transcribe(speech).catch((error: unknown) => {
                console.log('[voice-command] model-wait retry failed:', errorMessage(error, 'unknown'));
            });
            if (outcome === 'done' || generation !== this.generation) return;
            if (attempt >= MODEL_RETRIES) this.fail('errorModelMissing', speech);
            else this.retryLater(speech, attempt + 1);
        });
    }

    private fail(errorKey: VoiceErrorKey, lost: Listener): void {
        if (this.waiting === lost) this.waiting = null;
        this.rest();
        this.services.onFailed(errorKey, lost.sessionId);
    }

    private after(milliseconds: number, run: () => void): void {
        this.timers.push(this.services.clock.setTimeout(run, milliseconds));
    }

    /** With whatever they have begun. */
    private stopTimers(): void {
        this.generation++;
        for (const timer of this.timers.splice(0)) this.services.clock.clearTimeout(timer);
    }
}
