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
    /** What was said and the computer has not transcribed yet. */
    unwritten: readonly { sessionId: string; text: null }[];
    recordingSeconds: number;
    /** Whether a finger holds the button, and ends the recording by lifting. Otherwise it takes a tap. */
    isHeld: boolean;
}

const IDLE: VoiceCommandState = { status: 'idle', unwritten: [], recordingSeconds: 0, isHeld: false };

const unwritten = ({ sessionId }: Listener) => ({ sessionId, text: null });

/** The session that is spoken to, and its computer. Without them there is no recording. */
interface Listener {
    machineId: string;
    sessionId: string;
}

/** What was said, until the computer has transcribed it. */
interface Speech extends Listener {
    /** Several if the speaker was cut off and went on. */
    recordings: readonly VoiceCommandPayload[];
    /**
     * Whether this is one recording that its speaker has ended. One that ended by itself may lack the rest, or hold
     * anybody's words. Several recordings never count as whole: nobody says all of them again from the start.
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
    /** Watches the connection, and tells whether a call that began at the same time may have been cut off. */
    watchLine(machineId: string): { wasCut(): boolean; end(): void };
    newId(): string;
    onNearingLimit(): void;
    onHeard(words: Instruction, isUnsure: boolean, isWhole: boolean): void;
    /** Called with the session whose words are lost, or with null if nothing could be said in the first place. */
    onFailed(errorKey: VoiceErrorKey, lostIn: string | null): void;
}

/**
 * Hold to talk: records while the button is held, and has the session's computer transcribe what was said. That goes on
 * after the screen is left, so whoever receives the outcome has to look where the speaker is by then.
 */
export class VoiceCommand {
    readonly state = createStore<VoiceCommandState>(() => IDLE);
    private listener: Listener | null = null;
    /** Raised to call off whatever is under way: steps that began under an earlier number have no effect. */
    private generation = 0;
    private starting: { isCancelled: boolean } | null = null;
    private recording: (Listener & { startedAt: number }) | null = null;
    private timers: unknown[] = [];
    /** Settles when the last recording has ended, because the recorder takes no new one before. */
    private stopped: Promise<unknown> = Promise.resolve();
    /** Speech that waits until the computer has its speech model. It is not tried again while something new is said. */
    private waiting: Speech | null = null;

    constructor(private readonly services: VoiceCommandServices) {}

    aimAt(machineId: string | null, sessionId: string | null): void {
        this.listener = machineId && sessionId ? { machineId, sessionId } : null;
    }

    readonly startRecording = (): void => this.begin(true);

    readonly startByItself = (): void => this.begin(false);

    /** Called when the held button disappears, as when the phone is turned. */
    readonly loseFinger = (): void => this.state.setState({ isHeld: false });

    /** Called when the user begins to type: they do not want to send what the microphone hears as well. */
    readonly dropUnheld = (): void => {
        if (!this.state.getState().isHeld) this.cancelRecording();
    };

    /** Called when the finger lifts, also after a mere tap. */
    readonly releaseMic = (): void => this.end(true);

    /** Called when nobody can see the microphone any more, or when the recording breaks off. */
    readonly endUnseen = (): void => this.end(false);

    readonly cancelRecording = (): void => {
        if (this.starting) this.starting.isCancelled = true;
        if (this.status !== 'recording') return;
        this.discardRecording();
        this.rest();
    };

    /** Drops whatever is under way, also a start that still waits for the permission. */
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
            // Comes last, because a listener may end the recording at once.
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

    /** Null for a recording that is too short to be meant. The file is deleted in any case. */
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

    /**
     * The recordings that a new one continues: their speaker was cut off, and goes on while they still wait to be
     * transcribed.
     */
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
        // Several recordings include those of the speech that was waiting, so nothing waits any more.
        if (!isBlank || this.waiting === speech || recordings.length > 1) this.waiting = null;
        this.rest();
        // If one recording is lost, the text of the others is not whole.
        if (!isBlank) this.services.onHeard({ sessionId, text }, isUnsure, speech.isWhole && !failure);
        if (failure) this.services.onFailed(failure, sessionId);
        return 'done';
    }

    /**
     * Makes the call a second time if the connection or the computer went away during the first one. The computer
     * recognises the recording by its id.
     */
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

    /**
     * Called when nothing is being said any more. Speech that waits for the speech model is tried again from now on.
     */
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

    /**
     * Tries again while the computer is still fetching its speech model. A request that fails counts as one more
     * attempt.
     */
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

    /** Also calls off whatever the timers have begun. */
    private stopTimers(): void {
        this.generation++;
        for (const timer of this.timers.splice(0)) this.services.clock.clearTimeout(timer);
    }
}
