import { useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { random } from '@/platform/cryptography/random';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { VoiceGate, type VoiceGateServices } from '@/sync/voice/voiceGate';
import { systemClock } from '@/utils/async/time';

/** The gate of the session's computer. The `send` of the first render serves to the end. */
export function useVoiceExecConfirm({
    machineId,
    send,
}: { machineId: string | null } & Pick<VoiceGateServices, 'send'>) {
    const [gate] = useState(
        () =>
            new VoiceGate({
                clock: systemClock,
                call: (...call) => apiSocket.machineRPC(...call),
                send,
                newId: () => random.uuid(),
            }),
    );
    useLayoutEffect(() => gate.aimAt(machineId), [gate, machineId]);
    useEffect(() => gate.close, [gate]);
    const { gateSubmit, respondDecision, modifyInstruction, retrySend, dismissTerminal } = gate;
    return { ...useStore(gate.state), gateSubmit, respondDecision, modifyInstruction, retrySend, dismissTerminal };
}
