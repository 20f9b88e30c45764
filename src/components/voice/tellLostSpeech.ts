import { tellFailure } from '@/modal/tellFailure';
import { appLifecycle } from '@/platform/app/appLifecycle';
import { getSessionName } from '@/sync/sessions/sessionName';
import { sessionOf } from '@/sync/storage/sessionOf';
import { isPutAway } from '@/sync/voice/isPutAway';
import type { VoiceErrorKey } from '@/sync/voice/voiceCommandPayload';
import { t } from '@/text/t';
import { delay } from '@/utils/async/time';

/**
 * If a tap on a notification has brought the app back, it also closes any dialog, read or not. So the message waits
 * until that is over.
 */
const TAP_MS = 1_000;

/**
 * Says that spoken words were lost. The message names the session, since the user may by now see another one, or none.
 */
export async function tellLostSpeech(reason: VoiceErrorKey | 'errorAppClosed', sessionId: string): Promise<void> {
    if (isPutAway()) {
        await untilInFront();
        await delay(TAP_MS);
    }
    const session = sessionOf(sessionId);
    if (!session) return;
    tellFailure(t('voiceCommand.lostIn', { session: getSessionName(session), reason: t(`voiceCommand.${reason}`) }));
}

const untilInFront = () =>
    new Promise<void>((resolve) => {
        const stopListening = appLifecycle.subscribe(() => {
            if (isPutAway()) return;
            stopListening();
            resolve();
        });
    });
