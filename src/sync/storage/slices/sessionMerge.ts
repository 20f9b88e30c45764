import type { Complete } from '@/utils/values/complete';
import { deepEqual } from '@/utils/values/deepEqual';
import { keepIfEqual } from '@/utils/values/keepIfEqual';
import { isKezMetadataV1 } from '../../agents/kezMetadata';
import { getKezComposerState } from '../../agents/kezStatus';
import type { AgentModeKey, Session } from '../../records';
import type { StoredKezComposerDraft } from '../persistence';
import { clearAgentModePushPending } from '../pushPending';

/** What an earlier run of the app has stored for a session. */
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
 * Merges a session from the relay into the one that is held, which also has what never leaves this device or has not
 * reached the relay yet. Returns the held record itself if nothing has changed, so that no list draws again.
 */
export function mergeSession(incoming: Session, held: Session | undefined, stored: StoredSessionState): MergedSession {
    // A late answer must not reset the composer to an older version of the metadata.
    const isLate = held !== undefined && held.metadataVersion > incoming.metadataVersion;
    const { metadata, metadataVersion } = isLate ? held : incoming;
    const { composer, isAhead } = isKezMetadataV1(metadata)
        ? mergeKezComposer(metadata, held, stored)
        : { composer: mergePlainComposer(incoming, metadata, held, stored), isAhead: false };

    // Every field is named, always in the same order, because JavaScript copies and compares objects of one shape much
    // faster.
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
        expectedSince: incoming.active || metadata?.lifecycleState === 'archived' ? undefined : held?.expectedSince,
        silentSince: incoming.active ? undefined : silentSince({ metadata, metadataVersion }, held),
        // These two come only from the transcript, so records from the relay lack them.
        todos: held?.todos ?? incoming.todos,
        latestUsage: held?.latestUsage ?? incoming.latestUsage,
    };
    return { session: keepIfEqual<Session>(held, session), isAhead };
}

function silentSince(
    { metadata, metadataVersion }: Pick<Session, 'metadata' | 'metadataVersion'>,
    held: Session | undefined,
): number | undefined {
    const hasEnded = metadata?.lifecycleState === 'archived';
    const isBeingResumed =
        held !== undefined && metadataVersion > held.metadataVersion && deepEqual(metadata, held.metadata);
    if (hasEnded && !isBeingResumed)
        return held?.metadata?.lifecycleState === 'archived' ? held.silentSince : undefined;
    const isTakenUp = held?.metadata?.lifecycleState === 'archived' && !hasEnded;
    return !held || held.active || isTakenUp || isBeingResumed ? Date.now() : held.silentSince;
}

/** Whether this device has changed a Kez session's composer and the session's record lacks the change. */
export const hasUnwrittenComposer = ({ draftUpdatedAt, metadata }: Session): boolean =>
    (draftUpdatedAt ?? -1) > (metadata?.draftUpdatedAt ?? -1);

/**
 * The later change of the composer wins, wherever it was made. There are two exceptions. Emptying the composer, as by
 * sending a message, removes only the text that was in it, and not one that was typed on another device and arrives
 * later. And choosing a mode changes no text.
 */
function mergeKezComposer(
    metadata: Session['metadata'],
    held: Session | undefined,
    stored: StoredSessionState,
): { composer: ComposerFields; isAhead: boolean } {
    // The stored copy counts the first time that the session's metadata can be read, even if the session was known
    // before.
    const isFirst = !isKezMetadataV1(held?.metadata) && held?.draftUpdatedAt == null;
    const copy = isFirst ? stored.loadKezComposer() : null;
    const local: ComposerFields | undefined = copy ? { ...copy, draft: copy.text } : held;
    const localStamp = local?.draftUpdatedAt ?? null;
    const serverStamp = metadata?.draftUpdatedAt ?? null;
    const server = getKezComposerState(metadata);
    const serverWins = localStamp === null || (serverStamp !== null && serverStamp >= localStamp);
    const isUnwritten = copy ? copy.isUnwritten === true : held !== undefined && hasUnwrittenComposer(held);
    const before = getKezComposerState(held?.metadata);
    /** The record's text as this device knew it. Undefined if it did not. */
    const knownText = isFirst ? copy?.recordText : before.text;
    const isTyped = knownText === undefined || local?.draft !== knownText;
    const textStays = serverWins && isUnwritten && isTyped && !server.text?.trim() && !!local?.draft?.trim();

    // After a message was sent, neither side has a text, and the modes chosen for the next message exist only on this
    // device.
    const modesStay =
        held !== undefined &&
        held.draft == null &&
        server.text === null &&
        serverStamp === localStamp &&
        deepEqual(held.metadata?.lastMode ?? null, metadata?.lastMode ?? null);

    // A mode that was not changed on this device comes from the relay's record, even if the draft here is newer.
    const isOwnDraft = serverStamp !== null && (copy ?? held)?.ownDrafts?.includes(serverStamp);
    const isNews = knownText !== undefined && !isOwnDraft && !!server.text?.trim() && server.text !== knownText;
    const isUnseen = isNews && (!isTyped || !local?.draft?.trim());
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
            draft: isUnseen || (serverWins && !textStays) ? server.text : (local?.draft ?? null),
            // The text is written into the record only if its stamp is newer than the record's.
            draftUpdatedAt: textStays ? (serverStamp ?? 0) + 1 : serverWins ? serverStamp : localStamp,
            permissionMode: modes?.permissionMode ?? null,
            modelMode: modes?.modelMode ?? null,
            effortLevel: modes?.effortLevel ?? null,
            // Undefined and not null, which leaves the choice of the tier to the harness.
            serviceTier: modes?.serviceTier,
            unwrittenModes: serverWins ? undefined : held?.unwrittenModes,
        },
        isAhead: textStays || (isFirst && !serverWins),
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
        // Kept for a Kez session whose metadata cannot be read at the moment.
        draftUpdatedAt: held?.draftUpdatedAt,
        serviceTier: held?.serviceTier,
    };
}
