/*
 * Puts the phone's text for one session to the computer's `gate`.
 */
import { VoiceGateCheckParamsSchema } from '@/wire/voice';
import { machineCall } from '../call';

export const voiceGateCheck = machineCall('voice-gate-check', VoiceGateCheckParamsSchema, ({ computer }, given) =>
    computer.gate.check(given.session_id, given.text),
);
