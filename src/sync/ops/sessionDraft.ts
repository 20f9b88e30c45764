import { appLifecycle } from '@/platform/app/appLifecycle';
import { ownEntry } from '@/utils/values/ownEntry';
import { isKezMetadataV1 } from '../agents/kezMetadata';
import { loadSessionDrafts } from '../storage/persistence';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';
import { kezComposerSetText } from './kezComposer';

/** The draft of a Kez session is shared with its computer. Any other draft stays on this device. */
export function saveSessionDraft(sessionId: string, text: string): void {
    if (isKezMetadataV1(sessionOf(sessionId)?.metadata)) kezComposerSetText(sessionId, text);
    else storage.getState().updateSessionDraft(sessionId, text);
}

/** Several texts as one draft, without the blank ones. */
export const joinTexts = (texts: readonly string[]): string => texts.filter((text) => text.trim() !== '').join('\n\n');

/** A field that shows a session's draft. */
interface DraftField {
    sessionId: string;
    /** Stores what was typed last, which the field otherwise does with a delay. */
    store(): void;
    /**
     * Shows the draft after somebody else has changed it. Otherwise the field's next keystroke would overwrite the
     * change.
     */
    takeUp(): void;
}
const fields = new Set<DraftField>();

export function followDraft(field: DraftField): () => void {
    fields.add(field);
    return () => void fields.delete(field);
}

/** Stores what was typed last in the fields that show the session's draft, and returns these fields. */
export function storeTyped(sessionId: string): DraftField[] {
    const showing = [...fields].filter((field) => field.sessionId === sessionId);
    for (const field of showing) field.store();
    return showing;
}

/** Changes a session's draft, also in the fields that show it. */
function changeDraft(sessionId: string, change: (draft: string) => string): void {
    const showing = storeTyped(sessionId);
    const draft = sessionOf(sessionId)?.draft ?? '';
    const changed = change(draft);
    if (changed === draft) return;
    saveSessionDraft(sessionId, changed);
    for (const field of showing) field.takeUp();
}

/** Puts words that could not be sent in front of a session's draft. False where there is no such session. */
export function returnToDraft(sessionId: string, text: string): boolean {
    if (!sessionOf(sessionId)) return false;
    if (text.trim() !== '') changeDraft(sessionId, (draft) => joinTexts([text, draft]));
    return true;
}

/** The index at which a draft holds the text as a paragraph of its own, or -1. */
export const placeIn = (draft: string, text: string): number => `\n\n${draft}\n\n`.indexOf(`\n\n${text}\n\n`);

/** Puts the text of a message that was not sent at the end of the draft, unless the draft already holds it. */
export function appendToDraft(sessionId: string, text: string): void {
    changeDraft(sessionId, (draft) => (placeIn(draft, text) < 0 ? joinTexts([draft, text]) : draft));
}

/**
 * Removes the text of a message that was sent after all. The rest of the draft stays, and so does this text if it was
 * edited.
 */
export function takeOutOfDraft(sessionId: string, text: string): void {
    changeDraft(sessionId, (draft) => {
        const place = placeIn(draft, text);
        if (place < 0) return draft;
        return joinTexts([draft.slice(0, Math.max(place - 2, 0)), draft.slice(place + text.length + 2)]);
    });
}

/** Moves the draft of a session that goes on under another id. */
export function moveDraft(from: string, to: string): void {
    if (!sessionOf(from) || !sessionOf(to)) return;
    let moved = '';
    changeDraft(from, (draft) => {
        moved = draft;
        return '';
    });
    returnToDraft(to, moved);
}

/**
 * The stored drafts when this tab was last in sight. Read at once, because a browser may open the tab in the
 * background.
 */
let draftsWhenLeft = loadSessionDrafts();

/**
 * While this tab of the browser was out of sight, another one may have changed or sent a draft. Otherwise the text would
 * be sent a second time from here, or overwrite the newer one. On a phone nobody else writes the stored drafts.
 */
appLifecycle.subscribe((state) => {
    const stored = loadSessionDrafts();
    if (state === 'active') {
        for (const id of Object.keys({ ...draftsWhenLeft, ...stored })) {
            const draft = ownEntry(stored, id);
            if (draft !== ownEntry(draftsWhenLeft, id)) changeDraft(id, () => draft ?? '');
        }
    }
    draftsWhenLeft = stored;
});
