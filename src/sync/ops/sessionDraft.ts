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

/** A field that shows a session's draft. */
interface DraftField {
    sessionId: string;
    /** Its last words may not be stored yet. */
    store(): void;
    /** The draft is another one now. Without this the field's next keystroke would write over it. */
    takeUp(): void;
}
const fields = new Set<DraftField>();

export function followDraft(field: DraftField): () => void {
    fields.add(field);
    return () => void fields.delete(field);
}

/** Changes a session's draft as a whole, wherever it is shown. */
function changeDraft(sessionId: string, change: (draft: string) => string): void {
    const showing = [...fields].filter((field) => field.sessionId === sessionId);
    for (const field of showing) field.store();
    saveSessionDraft(sessionId, change(sessionOf(sessionId)?.draft ?? ''));
    for (const field of showing) field.takeUp();
}

/** Puts words that could not be sent in front of a session's draft. False where there is no such session. */
export function returnToDraft(sessionId: string, text: string): boolean {
    if (!sessionOf(sessionId)) return false;
    if (text.trim() !== '') changeDraft(sessionId, (draft) => joinTexts([text, draft]));
    return true;
}

/** A message that was not sent goes back to its composer, behind those before it. Once, however often it is asked for. */
export function takeBack(sessionId: string, text: string): void {
    const isThere = (draft: string) => `\n\n${draft}\n\n`.includes(`\n\n${text}\n\n`);
    changeDraft(sessionId, (draft) => (isThere(draft) ? draft : joinTexts([draft, text])));
}

/** For a session that goes on under another id. */
export function moveDraft(from: string, to: string): void {
    if (!sessionOf(from) || !sessionOf(to)) return;
    let moved = '';
    changeDraft(from, (draft) => {
        moved = draft;
        return '';
    });
    returnToDraft(to, moved);
}
