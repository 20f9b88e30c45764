/*
 * Puts a spoken result into the state of the session. The sound is the same chime whatever the
 * text says, and each call replaces the former clip as a whole.
 */
import { CHIME_MS, CHIME_OGG } from '../../media/samples';
import type { Scene } from '../scene';

export const resultVoice: Scene = {
    name: 'result-voice',
    usage: '["The build is green."]',
    help: 'A spoken result. One that is there when the session opens stays silent; call it again, and the new one plays',
    run: async (computer, [text = 'The build is green.']) => {
        const session = await computer.session();
        await session.record.updateState((state) => {
            // The ref is new on each call, even for the same text, so a repeated clip can be told
            // from the former one. The duration belongs to the Ogg sample and has to change with
            // it.
            state.resultVoice = {
                ref: computer.pace.id(),
                text,
                duration_ms: CHIME_MS,
                audio: {
                    codec: 'opus',
                    sample_rate: 48_000,
                    bitrate_kbps: 16,
                    ogg_b64: CHIME_OGG,
                    // For clients that cannot play Ogg. This app takes the Ogg clip whenever there is one.
                    caf_b64: 'Y2FmZg==',
                },
            };
        });
        return `Session ${session.id} has a new clip`;
    },
};
