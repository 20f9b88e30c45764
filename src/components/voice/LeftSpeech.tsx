import { useEffect } from 'react';
import { useIsDataReady } from '@/sync/storage/hooks/sessionHooks';
import { sessionOf } from '@/sync/storage/sessionOf';
import { takeLeftSpeech } from '@/sync/voice/heldSpeech';
import { returnWords } from './returnWords';
import { tellLostSpeech } from './tellLostSpeech';

/**
 * Renders nothing. If the app has ended before spoken words were sent, it gives them back, or says that they are lost.
 */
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
