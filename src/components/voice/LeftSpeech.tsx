import { useEffect } from 'react';
import { waitingTextOf } from '@/sync/newSession/pendingChatStart';
import { pendingChats } from '@/sync/newSession/pendingChats';
import { useIsDataReady } from '@/sync/storage/hooks/sessionHooks';
import { sessionOf } from '@/sync/storage/sessionOf';
import { copyHeldSpeech, takeLeftSpeech } from '@/sync/voice/heldSpeech';
import { returnWords } from './returnWords';
import { tellLostSpeech } from './tellLostSpeech';

// What is written in a chat that waits for its session would go with the app's end as well.
copyHeldSpeech(pendingChats, ({ chats }) => Object.values(chats).map(waitingTextOf));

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
