import { random } from '@/platform/cryptography/random';
import { delay } from '@/utils/async/time';
import type { VoiceTranscribeResponse } from '@/wire/voice';

export type TranscriberPlan =
    | { kind: 'text'; text: string }
    /** Understood, but so badly that the user has to check the text before it is sent. */
    | { kind: 'unsure'; text: string }
    /** The speech model is still being downloaded. This many requests are told so. */
    | { kind: 'missing'; requests: number }
    | { kind: 'error'; code: string; message?: string };

export const SPOKEN_TEXT = 'Run the tests and tell me what fails';

/** Answers every recording as `plan` says, without listening to it. */
export class Transcriber {
    plan: TranscriberPlan = { kind: 'text', text: SPOKEN_TEXT };
    /** How long the transcription of a recording takes. */
    seconds = 0;

    async transcribe(): Promise<VoiceTranscribeResponse> {
        const answer = this.answer();
        await delay(this.seconds * 1_000);
        return answer;
    }

    private answer(): VoiceTranscribeResponse {
        const { plan } = this;
        switch (plan.kind) {
            case 'text':
                return this.transcript(plan.text, 0.97);
            case 'unsure':
                return this.transcript(plan.text, 0.41);
            case 'missing':
                if (plan.requests <= 0) return this.transcript(SPOKEN_TEXT, 0.97);
                this.plan = { kind: 'missing', requests: plan.requests - 1 };
                return { error: 'ASR_MODEL_MISSING', message: 'The model is being downloaded' };
            case 'error':
                return { error: plan.code, ...(plan.message && { message: plan.message }) };
        }
    }

    private transcript(text: string, confidence: number): VoiceTranscribeResponse {
        return { ref: random.uuid(), text, confidence, requires_user_check: confidence < 0.8, engine: 'local' };
    }
}
