/*
 * Ties a `SpokenWords` object to the life of a component. The object holds the state and takes the
 * steps; the hook passes on whether the session is active and whether the app is put away, and
 * draws again when the state changes. Words are submitted through the function it was given, and
 * `returnWords` is its way back to the draft.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { tellFailure } from '@/modal/tellFailure';
import { appLifecycle } from '@/platform/app/appLifecycle';
import { storage } from '@/sync/storage/storage';
import { mapGateDenyToNoticeKey } from '@/sync/voice/gateRecords';
import { copyHeldSpeech } from '@/sync/voice/heldSpeech';
import { isPutAway } from '@/sync/voice/isPutAway';
import { SpokenWords, type SpokenWordsServices } from '@/sync/voice/spokenWords';
import type { GateOutcome, VoiceGate } from '@/sync/voice/voiceGate';
import { t } from '@/text/t';
import { systemClock } from '@/utils/async/time';
import { returnWords } from './returnWords';

/**
 * Only a confirmation that is already pending has a notice of its own; other refusals are told as
 * an internal failure.
 */
const tellRefusal = (outcome: GateOutcome) =>
    tellFailure(
        t(`voiceConfirm.${mapGateDenyToNoticeKey(outcome === 'deny-pending-exists' ? 'CONFIRM_DENIED' : 'INTERNAL')}`),
    );

function createWords(services: Pick<SpokenWordsServices, 'submit' | 'isInFront'>): SpokenWords {
    const words = new SpokenWords({
        clock: systemClock,
        // Read at each call, so a changed setting counts without building the object anew.
        confirmMode: () => storage.getState().settings.voiceTranscriptConfirm,
        isPutAway,
        giveBack: returnWords,
        tellRefusal,
        ...services,
    });
    copyHeldSpeech(words.state, ({ soon, toCheck, underWay }) => [
        ...soon,
        toCheck?.sendState === 'sending' ? null : toCheck,
        ...underWay,
    ]);
    return words;
}

/** Takes heard words to the gate. `submit` and `isInFront` are only read on the first render. */
export function useSpokenWords(submit: VoiceGate['gateSubmit'], isInFront: () => boolean, active: boolean) {
    const [words] = useState(() => createWords({ submit, isInFront }));
    useEffect(() => {
        if (!active) words.leave();
    }, [words, active]);
    useEffect(() => {
        const stopListening = appLifecycle.subscribe(() => {
            if (isPutAway()) words.putAway();
            else words.countAnew();
        });
        // Listening stops first, so that no app event reaches the words after they were left.
        return () => {
            stopListening();
            words.leave();
        };
    }, [words]);
    // The methods are passed on without their object, so `SpokenWords` must keep them working when
    // they are called that way.
    const { hear, undo, edit, discard, sendChecked } = words;
    return { ...useStore(words.state), hear, undo, edit, discard, sendChecked };
}
