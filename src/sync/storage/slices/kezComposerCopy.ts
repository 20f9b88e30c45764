import { deepEqual } from '@/utils/values/deepEqual';
import { isKezMetadataV1 } from '../../agents/kezMetadata';
import type { Session } from '../../records';
import { type StoredKezComposerDraft, saveKezComposerDraft } from '../persistence';
import { hasUnwrittenComposer } from './sessionMerge';

function copyComposer(session: Session): StoredKezComposerDraft | null {
    if (session.draftUpdatedAt == null) return null;
    return {
        text: session.draft ?? null,
        draftUpdatedAt: session.draftUpdatedAt,
        permissionMode: session.permissionMode ?? null,
        modelMode: session.modelMode ?? null,
        effortLevel: session.effortLevel ?? null,
        serviceTier: session.serviceTier ?? null,
        isUnwritten: hasUnwrittenComposer(session),
        recordText: session.metadata?.draft?.text ?? null,
        ownDrafts: session.ownDrafts ? [...session.ownDrafts] : undefined,
    };
}

/** Stores a copy of a Kez session's composer on this device, so that a restart without a network loses nothing. */
export function keepComposerCopy(session: Session, held: Session | undefined): void {
    if (!isKezMetadataV1(session.metadata)) return;
    const copy = copyComposer(session);
    // Every refresh of the session list calls this, mostly without a change.
    const isKept = held !== undefined && isKezMetadataV1(held.metadata) && deepEqual(copyComposer(held), copy);
    if (!isKept) saveKezComposerDraft(session.id, copy);
}
