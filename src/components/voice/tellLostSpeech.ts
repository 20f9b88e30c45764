import { tellFailure } from '@/modal/tellFailure';
import { appLifecycle } from '@/platform/app/appLifecycle';
import { getSessionName } from '@/sync/sessions/sessionName';
import { sessionOf } from '@/sync/storage/sessionOf';
import { isPutAway } from '@/sync/voice/isPutAway';
import type { VoiceErrorKey } from '@/sync/voice/voiceCommandPayload';
import { t } from '@/text/t';
import { delay } from '@/utils/async/time';

/** The tap on a notification that brings the app back closes whatever dialog it finds, read or not. */
const TAP_MS = 1_000;

/** Names the session, since its speaker sees another one or none. */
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
