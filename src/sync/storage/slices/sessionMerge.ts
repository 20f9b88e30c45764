import type { Complete } from '@/utils/values/complete';
import { deepEqual } from '@/utils/values/deepEqual';
import { keepIfEqual } from '@/utils/values/keepIfEqual';
import { isKezMetadataV1 } from '../../agents/kezMetadata';
import { getKezComposerState } from '../../agents/kezStatus';
import type { AgentModeKey, Session } from '../../records';
import type { StoredKezComposerDraft } from '../persistence';
import { clearAgentModePushPending } from '../pushPending';

/** What this device kept of a session from an earlier run. */
interface StoredSessionState {
    draft: string | undefined;
    lastMessageSentAt: number | undefined;
    loadKezComposer: () => StoredKezComposerDraft | null;
}

interface MergedSession {
    session: Session;
    /** This device's composer is newer than the relay's and must be sent. */
    isAhead: boolean;
}

type ComposerFields = Pick<
    Session,
    'draft' | 'draftUpdatedAt' | 'permissionMode' | 'modelMode' | 'effortLevel' | 'serviceTier' | 'unwrittenModes'
>;

/**
 * Lays a session as the relay has it over the one that is held, which knows what never leaves this device or has not
 * reached the relay yet. Gives back the held record itself when nothing changed, so that no list redraws.
 */
export function mergeSession(incoming: Session, held: Session | undefined, stored: StoredSessionState): MergedSession {
    // A late answer must not take the composer back to an older state of the metadata.
    const isLate = held !== undefined && held.metadataVersion > incoming.metadataVersion;
    const { metadata, metadataVersion } = isLate ? held : incoming;
    const { composer, isAhead } = isKezMetadataV1(metadata)
        ? mergeKezComposer(metadata, held, stored)
        : { composer: mergePlainComposer(incoming, metadata, held, stored), isAhead: false };

    // With every field, in one order: objects of one shape are copied and compared much faster.
    const session: Complete<Session> = {
        id: incoming.id,
        seq: incoming.seq,
        createdAt: incoming.createdAt,
        updatedAt: incoming.updatedAt,
        active: incoming.active,
        activeAt: incoming.activeAt,
        presence: incoming.active ? 'online' : incoming.activeAt,
        metadata: keepIfEqual(held?.metadata, metadata),
        metadataVersion,
        agentState: keepIfEqual(held?.agentState, incoming.agentState),
        agentStateVersion: incoming.agentStateVersion,
        thinking: incoming.thinking,
        thinkingAt: incoming.thinkingAt,
        dataEncryptionKey: incoming.dataEncryptionKey,
        projectId: incoming.projectId,
        projectUpdatedAt: incoming.projectUpdatedAt,
        avatarDescriptor: incoming.avatarDescriptor,
        avatarRevision: incoming.avatarRevision,
        avatarUpdateSeq: incoming.avatarUpdateSeq,
        avatar: incoming.avatar,
        draft: composer.draft,
        draftUpdatedAt: composer.draftUpdatedAt,
        permissionMode: composer.permissionMode,
        modelMode: composer.modelMode,
        effortLevel: composer.effortLevel,
        serviceTier: composer.serviceTier,
        ownDrafts: held?.ownDrafts,
        sentDraftAt: held?.sentDraftAt,
        unwrittenModes: composer.unwrittenModes,
        modeChoices: held?.modeChoices,
        lastMessageSentAt: held?.lastMessageSentAt ?? stored.lastMessageSentAt,
        // Only the transcript tells these, and refreshed records come without them.
        todos: held?.todos ?? incoming.todos,
        latestUsage: held?.latestUsage ?? incoming.latestUsage,
    };
    return { session: keepIfEqual<Session>(held, session), isAhead };
}

/** The later change of the composer wins, wherever it was made. */
function mergeKezComposer(
    metadata: Session['metadata'],
    held: Session | undefined,
    stored: StoredSessionState,
): { composer: ComposerFields; isAhead: boolean } {
    // A session whose metadata could not be read before is as new to the composer as one that was never seen.
    const isFirst = !isKezMetadataV1(held?.metadata) && held?.draftUpdatedAt == null;
    const copy = isFirst ? stored.loadKezComposer() : null;
    const local: ComposerFields | undefined = copy ? { ...copy, draft: copy.text } : held;
    const localStamp = local?.draftUpdatedAt ?? null;
    const serverStamp = metadata?.draftUpdatedAt ?? null;
    const server = getKezComposerState(metadata);
    const serverWins = localStamp === null || (serverStamp !== null && serverStamp >= localStamp);

    // After a send both sides hold no text; the modes chosen for the next message exist only here.
    const modesStay =
        held !== undefined &&
        held.draft == null &&
        server.text === null &&
        serverStamp === localStamp &&
        deepEqual(held.metadata?.lastMode ?? null, metadata?.lastMode ?? null);

    // What this device has not touched itself comes from the newer record, whoever wrote last.
    const before = getKezComposerState(held?.metadata);
    const isOwnDraft = serverStamp !== null && held?.ownDrafts?.includes(serverStamp);
    const isChosen = (key: string) => Object.hasOwn(held?.unwrittenModes ?? {}, key);
    const isOwn = (key: AgentModeKey | 'serviceTier') =>
        isFirst || isOwnDraft || isChosen(key) || held?.[key] !== before[key];
    const own = (key: AgentModeKey | 'serviceTier') => (isOwn(key) ? local : server)?.[key];
    const mixed = {
        permissionMode: own('permissionMode'),
        modelMode: own('modelMode'),
        effortLevel: own('effortLevel'),
        serviceTier: own('serviceTier'),
    };
    const modes: ComposerFields | undefined = modesStay ? local : serverWins ? server : mixed;
    return {
        composer: {
            draft: serverWins ? server.text : (local?.draft ?? null),
            draftUpdatedAt: serverWins ? serverStamp : localStamp,
            permissionMode: modes?.permissionMode ?? null,
            modelMode: modes?.modelMode ?? null,
            effortLevel: modes?.effortLevel ?? null,
            // Absent is not null: it leaves the tier to the harness.
            serviceTier: modes?.serviceTier,
            unwrittenModes: serverWins ? undefined : held?.unwrittenModes,
        },
        isAhead: isFirst && !serverWins,
    };
}

function mergePlainComposer(
    { draft, metadataVersion }: Session,
    metadata: Session['metadata'],
    held: Session | undefined,
    stored: StoredSessionState,
): ComposerFields {
    const record = { metadata, metadataVersion };
    const { permissionMode, modelMode, effortLevel, unwrittenModes } = clearAgentModePushPending(held, record);
    return {
        permissionMode,
        modelMode,
        effortLevel,
        unwrittenModes,
        draft: held?.draft || stored.draft || draft || null,
        // Of a Kez session whose metadata cannot be read for now.
        draftUpdatedAt: held?.draftUpdatedAt,
        serviceTier: held?.serviceTier,
    };
}
