/*
 * Asks the computer's `gate` about `ref` without deciding anything.
 */
import { VoiceGateStatusParamsSchema } from '@/wire/voice';
import { machineCall } from '../call';

export const voiceGateStatus = machineCall('voice-gate-status', VoiceGateStatusParamsSchema, ({ computer }, { ref }) =>
    computer.gate.status(ref),
);
