import { defined } from '@/utils/values/defined';
import { ownEntry } from '@/utils/values/ownEntry';
import { isKezMetadataV1 } from '../agents/kezMetadata';
import type { Session, UnwrittenMode } from '../records';
import { provideComposerPush } from '../storage/composerPush';
import { sessionOf } from '../storage/sessionOf';
import { hasWaitingMessage } from '../storage/slices/sessionMessages';
import type { SessionComposer } from '../storage/slices/sessionsSlice';
import { storage } from '../storage/storage';
import { composeKezDraft, holdsModesByDraft } from './kezDraft';
import { isAhead, scheduleSessionWrite } from './sessionWriter';

/**
 * The composer of a Kez session is shared: its text and modes are part of the session's metadata, where the other
 * devices and the harness see them. A change shows on this device at once and is written in the background.
 */

export const KEZ_DRAFT_DEBOUNCE_MS = 250;

type KezComposerModes = Pick<SessionComposer, 'permissionMode' | 'modelMode' | 'effortLevel' | 'serviceTier'>;

function kezSession(sessionId: string): Session | null {
    const session = sessionOf(sessionId);
    return session && isKezMetadataV1(session.metadata) ? session : null;
}

/** Later than every stamp so far, so that a device whose clock runs ahead cannot win for ever. */
function nextStamp({ draftUpdatedAt, metadata }: Session): number {
    return Math.max(Date.now(), Math.max(draftUpdatedAt ?? 0, metadata?.draftUpdatedAt ?? 0) + 1);
}

function change(session: Session, composer: SessionComposer, delay: number, stamp = nextStamp(session)): void {
    storage.getState().updateSessionComposer(session.id, { ...composer, draftUpdatedAt: stamp });
    scheduleSessionWrite(session.id, delay);
}

export function kezComposerSetText(sessionId: string, text: string): void {
    const session = kezSession(sessionId);
    if (!session || text === (session.draft ?? '')) return;
    change(session, { draft: text }, text === '' ? 0 : KEZ_DRAFT_DEBOUNCE_MS);
}

/**
 * Whether the draft has to stay for the sake of its modes. Without a draft the composer shows the modes of the last
 * message, which change when the harness gets to a message that is still waiting.
 */
function needsDraftForModes(session: Session): boolean {
    const isWaiting = hasWaitingMessage(ownEntry(storage.getState().sessionMessages, session.id)) !== false;
    return isWaiting || holdsModesByDraft(session);
}

/** Modes that the harness has not taken over yet stay in the draft, or the next message would go out without them. */
export function kezComposerClear(sessionId: string): void {
    const session = kezSession(sessionId);
    if (session?.draft == null) return;
    const draft = needsDraftForModes(session) ? '' : null;
    if (draft !== session.draft) change(session, { draft }, 0);
    storage.getState().updateSessionComposer(sessionId, { sentDraftAt: sessionOf(sessionId)?.draftUpdatedAt });
}

/**
 * Removes the empty draft that remains after a message was sent, once the harness has taken over its modes. A draft
 * whose modes were changed after the message stays until the next message: without it the composer would show the modes
 * of the last message, which may be another device's.
 */
function dropDraft(sessionId: string): void {
    const session = kezSession(sessionId);
    if (session?.draft !== '' || session.sentDraftAt !== session.draftUpdatedAt) return;
    if (isAhead(session) || needsDraftForModes(session)) return;
    // The lowest stamp that is still newer, so that this change never replaces a text that is being typed elsewhere.
    change(session, { draft: null }, 0, (session.draftUpdatedAt ?? 0) + 1);
}

export function kezComposerSetMode(sessionId: string, modes: KezComposerModes): void {
    const session = kezSession(sessionId);
    if (!session) return;
    // Modes travel in a draft, so there has to be one.
    const next: Session = { ...session, ...defined(modes), draft: session.draft ?? '' };
    if (modes.modelMode !== undefined || modes.effortLevel === null) {
        const { effort, serviceTier } = composeKezDraft(next);
        next.effortLevel = effort || null;
        next.serviceTier = serviceTier;
    }
    // A mode that was shown already also counts as chosen, since another device may have chosen a different one
    // meanwhile.
    const mark: UnwrittenMode = { meaning: 'chosen', mayHold: [] };
    const chosen = Object.fromEntries(Object.keys(defined(modes)).map((key) => [key, mark]));
    const { draft, effortLevel, serviceTier } = next;
    change(
        session,
        {
            draft,
            unwrittenModes: { ...session.unwrittenModes, ...chosen },
            ...defined({ permissionMode: modes.permissionMode, modelMode: modes.modelMode }),
            ...(effortLevel !== session.effortLevel && { effortLevel }),
            ...(serviceTier !== session.serviceTier && { serviceTier }),
        },
        0,
    );
}

export function kezComposerFlushPending(sessionId: string): void {
    scheduleSessionWrite(sessionId, 0);
}

export function kezComposerFlushAheadSessions(): void {
    for (const session of Object.values(storage.getState().sessions)) {
        if (isAhead(session)) kezComposerFlushPending(session.id);
    }
}

provideComposerPush({
    flushPending: kezComposerFlushPending,
    flushAhead: kezComposerFlushAheadSessions,
    drop: dropDraft,
});
