/*
 * Sets how the computer's transcriber treats the recordings that follow. The first argument picks
 * the outcome, the others fill it in, and the returned sentence tells what was set. Four of the
 * choices replace `plan`, while `slow` changes only `seconds`, so an outcome and a delay can be
 * combined by running the scene twice.
 */
import { VoiceErrorCodeSchema } from '@/wire/voice';
import { SPOKEN_TEXT } from '../../facilities/transcriber';
import { choice, count, type Scene } from '../scene';

export const voice: Scene = {
    name: 'voice',
    usage: 'text ["words"]|unsure ["words"]|missing 3|error <code> [message]|slow 5',
    help: 'What comes of the next recordings: a transcript, an uncertain one, no model yet, an error; and how soon',
    run: async ({ transcriber }, [given, value, message]) => {
        switch (choice(given, ['text', 'unsure', 'missing', 'error', 'slow'])) {
            case 'text':
                transcriber.plan = { kind: 'text', text: value ?? SPOKEN_TEXT };
                return 'Recordings are understood';
            case 'unsure':
                transcriber.plan = { kind: 'unsure', text: value ?? SPOKEN_TEXT };
                return 'Recordings are half understood';
            case 'missing':
                transcriber.plan = { kind: 'missing', requests: count(value, 3) };
                return 'The model is missing for a while';
            case 'slow':
                transcriber.seconds = count(value, 5);
                return `A recording takes ${transcriber.seconds} s`;
            case 'error': {
                // `parse` throws on a code that the schema does not know, before the plan is
                // touched, so a mistyped code leaves the previous plan in force.
                const code = VoiceErrorCodeSchema.parse(value ?? 'ASR_FAILED');
                transcriber.plan = { kind: 'error', code, message };
                return `Recordings fail with ${code}`;
            }
        }
    },
};
