import { useEffect } from 'react';
import { useIsDataReady } from '@/sync/storage/hooks/sessionHooks';
import { sessionOf } from '@/sync/storage/sessionOf';
import { takeLeftSpeech } from '@/sync/voice/heldSpeech';
import { returnWords } from './returnWords';
import { tellLostSpeech } from './tellLostSpeech';

/** Draws nothing: it gives back what was said when the app ended, or says that it is lost. */
export function LeftSpeech() {
    const isReady = useIsDataReady();
    useEffect(() => {
        if (!isReady) return;
        for (const { sessionId, text } of takeLeftSpeech((id) => sessionOf(id) !== undefined)) {
            if (text === null) void tellLostSpeech('errorAppClosed', sessionId);
            else returnWords({ sessionId, text });
        }
    }, [isReady]);
    return null;
}
