/*
 * Checks the payload's shape, but the transcriber is given none of it.
 */
import { AudioCommandPayloadSchema } from '@/wire/voice';
import { machineCall } from '../call';

export const voiceTranscribe = machineCall('voice-transcribe', AudioCommandPayloadSchema, ({ computer }) =>
    computer.transcriber.transcribe(),
);
