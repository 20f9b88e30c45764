/*
 * Decides from a session's record and state which controls the composer may offer, and what has to
 * change along with the model. Both functions only compute: they read no store and send nothing,
 * so the caller applies the result.
 */
import { supportsImageAttachmentsForFlavor } from '@/sync/agents/imageAttachments';
import {
    isKezModelSelectionEnabled,
    isKezPermissionSelectionEnabled,
    isKezReasoningSelectionEnabled,
    kezCanAbort,
    kezCanBrowseFiles,
    kezCanUseAttachments,
} from '@/sync/agents/kezCapabilities';
import { isKezMetadata, isKezMetadataV1 } from '@/sync/agents/kezMetadata';
import { getEffortLevelsForModel } from '@/sync/agents/modeOptions';
import type { ModelModeOption } from '@/sync/agents/modeTables';
import type { AgentModes, Session } from '@/sync/records';
import type { SessionState } from '@/sync/sessions/sessionState';

/** What the composer lets the user do with a session. Without a session they can only write. */
export function resolveComposerOffers(session: Session | null, state: SessionState) {
    const metadata = session?.metadata;
    // Without a session the answer is false before the ability is asked. A session whose metadata
    // is missing is still asked, with undefined.
    const can = (ability: (given: typeof metadata) => boolean) => session !== null && ability(metadata);
    // Metadata that passes the V1 check speaks for itself; any other session is judged by its
    // flavor.
    const takesImages = isKezMetadataV1(metadata)
        ? kezCanUseAttachments(metadata)
        : supportsImageAttachmentsForFlavor(session?.metadata?.flavor);
    const canAbort = can(kezCanAbort) && state !== 'disconnected';
    // `canAbort` stays true for a session at rest, and only the button is hidden. `blockSend`
    // concerns Kez sessions at work: unless `steering` is exactly true they take no message, so
    // missing capabilities block as well.
    return {
        canChoosePermission: can(isKezPermissionSelectionEnabled),
        canChooseModel: can(isKezModelSelectionEnabled),
        canChooseEffort: can(isKezReasoningSelectionEnabled),
        canBrowseFiles: can(kezCanBrowseFiles),
        canAttachImages: session !== null && takesImages,
        canAbort,
        showAbortButton: canAbort && state !== 'waiting',
        blockSend: isKezMetadata(metadata) && session?.thinking === true && metadata.capabilities?.steering !== true,
    };
}

/** If the new model does not have the current level of effort, the level changes together with the model. */
export function resolveModelChange({ metadata, effortLevel }: Session, model: ModelModeOption): AgentModes {
    const levels = getEffortLevelsForModel(metadata?.flavor, model.key, metadata);
    // With the effort `high` and a model that lacks it, the result carries the model's default,
    // such as `low`, or null without one. If no effort is set, none is introduced.
    if (!effortLevel || levels.some(({ key }) => key === effortLevel)) return { modelMode: model.key };
    return { modelMode: model.key, effortLevel: model.defaultThinkingLevel ?? null };
}
