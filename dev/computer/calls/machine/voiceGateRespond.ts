/*
 * Passes a decision about `ref` to the same `gate` that `voice-gate-check` asks.
 */
import { VoiceGateRespondParamsSchema } from '@/wire/voice';
import { machineCall } from '../call';

export const voiceGateRespond = machineCall('voice-gate-respond', VoiceGateRespondParamsSchema, ({ computer }, given) =>
    computer.gate.respond(given.ref, given.decision),
);
