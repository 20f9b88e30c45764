import { useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { random } from '@/platform/cryptography/random';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { copyHeldSpeech } from '@/sync/voice/heldSpeech';
import { VoiceGate, type VoiceGateServices } from '@/sync/voice/voiceGate';
import { systemClock } from '@/utils/async/time';
import { returnWords } from './returnWords';

interface Shown extends Pick<VoiceGateServices, 'send'> {
    machineId: string | null;
    /** The gate's session is the one on the screen. */
    isInFront: boolean;
}

/**
 * The gate of the session that was in front last. It is closed when another session comes to the front, even if its own
 * screen stays mounted below.
 */
let last: VoiceGate | null = null;

function createGate(send: VoiceGateServices['send']): VoiceGate {
    const gate = new VoiceGate({
        clock: systemClock,
        call: (...call) => apiSocket.machineRPC(...call),
        send,
        giveBack: returnWords,
        newId: () => random.uuid(),
    });
    copyHeldSpeech(gate.state, ({ pending, terminal }) => [pending, terminal?.retry]);
    return gate;
}

/** The gate of the session's computer. `send` is only read on the first render. */
export function useVoiceExecConfirm({ machineId, send, isInFront }: Shown) {
    const [gate] = useState(() => createGate(send));
    useLayoutEffect(() => gate.aimAt(machineId), [gate, machineId]);
    useEffect(() => gate.close, [gate]);
    useEffect(() => {
        if (!isInFront || last === gate) return;
        last?.close();
        last = gate;
    }, [gate, isInFront]);
    const { gateSubmit, respondDecision, modifyInstruction, retrySend, dismissTerminal } = gate;
    return { ...useStore(gate.state), gateSubmit, respondDecision, modifyInstruction, retrySend, dismissTerminal };
}
