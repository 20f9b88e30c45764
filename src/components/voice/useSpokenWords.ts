import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { tellFailure } from '@/modal/tellFailure';
import { useSetting } from '@/sync/storage/hooks/accountHooks';
import { mapGateDenyToNoticeKey } from '@/sync/voice/gateRecords';
import { SpokenWords } from '@/sync/voice/spokenWords';
import { mustShowConfirmCard } from '@/sync/voice/voiceCommandPayload';
import type { GateOutcome, VoiceGate } from '@/sync/voice/voiceGate';
import { t } from '@/text/t';
import { systemClock } from '@/utils/async/time';
import { returnWords } from './returnWords';
import type { useVoiceCommand } from './useVoiceCommand';

const tellRefusal = (outcome: GateOutcome) =>
    tellFailure(
        t(`voiceConfirm.${mapGateDenyToNoticeKey(outcome === 'deny-pending-exists' ? 'CONFIRM_DENIED' : 'INTERNAL')}`),
    );

/** From a transcript to the gate. The `submit` of the first render serves to the end. */
export function useSpokenWords(
    command: ReturnType<typeof useVoiceCommand>,
    submit: VoiceGate['gateSubmit'],
    active: boolean,
) {
    const { status, transcript, transcriptSessionId, requiresUserCheck, reset } = command;
    const mode = useSetting('voiceTranscriptConfirm');
    const [words] = useState(() => new SpokenWords({ clock: systemClock, submit, giveBack: returnWords, tellRefusal }));
    useEffect(() => {
        if (status !== 'result') return;
        if (transcript && transcriptSessionId) {
            const heard = { sessionId: transcriptSessionId, text: transcript };
            if (mustShowConfirmCard(mode, requiresUserCheck)) words.check(heard, requiresUserCheck);
            else words.sendSoon(heard);
        }
        reset();
    }, [words, status, transcript, transcriptSessionId, requiresUserCheck, mode, reset]);
    useEffect(() => {
        if (!active) words.takeBack();
    }, [words, active]);
    useEffect(() => words.leave, [words]);
    const { undo, edit, discard, sendChecked } = words;
    return { ...useStore(words.state), undo, edit, discard, sendChecked };
}
