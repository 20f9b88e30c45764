/*
 * Takes a finished transcript to the gate along one of two ways. Depending on the setting and on
 * `requiresUserCheck`, it is either held for the undo window and then submitted by a timer, or
 * offered as `textToCheck` until `sendConfirmed` is called. The first way copies the text into
 * `held` and resets the command at once, so a new recording can begin meanwhile; the second leaves
 * the command at its result until the gate has taken the text.
 */
import { useEffect, useRef, useState } from 'react';
import { tellFailure } from '@/modal/tellFailure';
import { useSetting } from '@/sync/storage/hooks/accountHooks';
import { mapGateDenyToNoticeKey } from '@/sync/voice/gateRecords';
import {
    mustShowConfirmCard,
    shouldAutoSendTranscript,
    VOICE_COMMAND_UNDO_WINDOW_MS,
} from '@/sync/voice/voiceCommandPayload';
import type { VoiceGate } from '@/sync/voice/voiceGate';
import { t } from '@/text/t';
import type { useVoiceCommand } from './useVoiceCommand';

export type SendState = 'idle' | 'sending' | 'failed';

const tellRefusal = (code: string) => tellFailure(t(`voiceConfirm.${mapGateDenyToNoticeKey(code)}`));

/** From a transcript to the gate: by itself after a moment to undo it, or by the card on which the person checks it. */
export function useTranscriptRoad(
    command: ReturnType<typeof useVoiceCommand>,
    gateSubmit: VoiceGate['gateSubmit'],
    shown: { machineId: string | null; sessionId: string | null },
) {
    const { status, requiresUserCheck, reset } = command;
    const { machineId, sessionId } = shown;
    const mode = useSetting('voiceTranscriptConfirm');
    const isResult = status === 'result';
    const transcript = isResult && command.transcriptSessionId === sessionId ? command.transcript : null;
    const goesByItself = shouldAutoSendTranscript(mode, requiresUserCheck);

    const [held, setHeld] = useState<{ text: string; sessionId: string; machineId: string | null } | null>(null);
    // Held words are meant for the computer they were spoken to. Dropping them during the render
    // also clears their timer, so they never reach the gate of another one.
    if (held && held.machineId !== machineId) setHeld(null);
    useEffect(() => {
        // A transcript that needs a check stays for the card. Anything else ends in `reset`, and
        // only text that is more than blanks is held before that.
        if (!isResult || (transcript && !goesByItself)) return;
        // Else it is another session's, or nothing was heard.
        if (transcript?.trim() && sessionId) setHeld({ text: transcript, sessionId, machineId });
        reset();
    }, [isResult, transcript, goesByItself, sessionId, machineId, reset]);
    useEffect(() => {
        if (!held) return;
        const timer = setTimeout(async () => {
            // Cleared before the wait for the gate, so that undo is no longer offered once the
            // text is on its way.
            setHeld(null);
            const outcome = await gateSubmit(held.sessionId, held.text);
            if (outcome !== 'sent' && outcome !== 'pending')
                tellRefusal(outcome === 'deny-pending-exists' ? 'CONFIRM_DENIED' : 'INTERNAL');
        }, VOICE_COMMAND_UNDO_WINDOW_MS);
        // This is what makes undo work: setting `held` to null runs the cleanup, and the timer
        // never fires. Newly held words also replace earlier ones and start the full window again.
        return () => clearTimeout(timer);
    }, [held, gateSubmit]);

    const [sendState, setSendState] = useState<SendState>('idle');
    if (!isResult && sendState !== 'idle') setSendState('idle');
    /** The send of the card that is shown. A new recording meanwhile is none of its business. */
    const inFlight = useRef<object | null>(null);
    useEffect(() => {
        if (!isResult) inFlight.current = null;
    }, [isResult]);
    const sendConfirmed = async (edited: string) => {
        const text = edited.trim();
        if (inFlight.current || !isResult || !sessionId || !text) return;
        // A fresh object marks this one send. If the result goes away during the wait, the mark is
        // cleared, and the late answer then neither resets the command nor changes the state of a
        // newer card.
        const own = {};
        inFlight.current = own;
        setSendState('sending');
        const outcome = await gateSubmit(sessionId, text);
        if (outcome === 'deny-pending-exists') tellRefusal('CONFIRM_DENIED');
        if (inFlight.current !== own) return;
        inFlight.current = null;
        // Both outcomes mean that the gate has the text. After a refusal because of a pending
        // confirmation the card goes back to idle, and after other refusals it shows the failure;
        // the transcript stays in both cases.
        if (outcome === 'sent' || outcome === 'pending') reset();
        else setSendState(outcome === 'deny-pending-exists' ? 'idle' : 'failed');
    };
    return {
        heldText: held?.text ?? null,
        undo: () => setHeld(null),
        textToCheck: transcript && mustShowConfirmCard(mode, requiresUserCheck) ? transcript : null,
        sendState,
        sendConfirmed,
    };
}
