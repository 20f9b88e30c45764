import { Listeners } from '@/utils/listeners';
import { isKezMetadataV1 } from '../agents/kezMetadata';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';
import { kezComposerSetText } from './kezComposer';

/** A Kez session shares its draft with the computer. Any other rests on the device. */
export function saveSessionDraft(sessionId: string, text: string): void {
    if (isKezMetadataV1(sessionOf(sessionId)?.metadata)) kezComposerSetText(sessionId, text);
    else storage.getState().updateSessionDraft(sessionId, text);
}

/** Several texts as one draft, without the blank ones. */
export const joinTexts = (texts: readonly string[]): string => texts.filter((text) => text.trim() !== '').join('\n\n');

const returned = new Listeners<[sessionId: string, text: string]>();

/** Puts words that could not be sent in front of a session's draft. */
export function returnToDraft(sessionId: string, text: string): void {
    const session = sessionOf(sessionId);
    if (!session || text === '') return;
    saveSessionDraft(sessionId, joinTexts([text, session.draft ?? '']));
    returned.tell(sessionId, text);
}

interface DraftHolder {
    sessionId: string;
    /** Empties the field. Its last words may not be stored yet. */
    giveAway(): string;
}
const holders = new Set<DraftHolder>();

export function holdDraft(holder: DraftHolder): () => void {
    holders.add(holder);
    return () => void holders.delete(holder);
}

/** For a session that goes on under another id. */
export function moveDraft(from: string, to: string): void {
    const session = sessionOf(from);
    if (!session || !sessionOf(to)) return;
    const open = [...holders].find(({ sessionId }) => sessionId === from);
    const text = open ? open.giveAway() : (session.draft ?? '');
    saveSessionDraft(from, '');
    returnToDraft(to, text);
}

/** For an open composer, whose next keystroke would write over them. */
export const onReturnedToDraft = returned.subscribe;
