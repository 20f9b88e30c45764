import type { KezComposerDraft, Session } from '@/wire/storageTypes';
import {
    getKezComposerMode,
    getKezModels,
    getKezReasoningSelection,
    qualifyKezModelKey,
    splitKezModelKey,
} from '../agents/kezModels';

/**
 * The composer's state as the session's metadata holds it: always complete, and with an effort and a service tier that
 * the model offers.
 */
export function composeKezDraft(session: Session): KezComposerDraft {
    const { metadata } = session;
    const mode = getKezComposerMode(metadata);
    const modelKey = session.modelMode || (mode && qualifyKezModelKey(mode.providerId, mode.modelId));
    const model = getKezModels(metadata).find(({ key }) => key === modelKey);
    const parts = modelKey ? splitKezModelKey(modelKey) : null;
    const named = parts?.providerId ? parts : null;

    const chosenEffort = session.effortLevel;
    const effortFits = chosenEffort && (!model || model.thinkingLevels.includes(chosenEffort));
    const tier =
        session.serviceTier !== undefined
            ? session.serviceTier
            : (mode?.serviceTier ?? metadata?.session?.serviceTier ?? null);
    const tierFits = tier !== null && (!model || model.serviceTiers.includes(tier));

    return {
        text: session.draft ?? '',
        providerId: model?.providerId ?? named?.providerId ?? metadata?.currentModelProviderId ?? '',
        modelId: model?.id ?? named?.modelId ?? metadata?.currentModelCode ?? '',
        effort:
            (effortFits ? chosenEffort : null) ??
            getKezReasoningSelection(metadata, modelKey) ??
            model?.defaultThinkingLevel ??
            mode?.effort ??
            metadata?.currentThoughtLevelCode ??
            '',
        serviceTier: tierFits ? tier : null,
        permissionMode:
            session.permissionMode ??
            mode?.permissionMode ??
            metadata?.currentOperatingModeCode ??
            metadata?.permissionMode ??
            metadata?.session?.permissionMode ??
            '',
    };
}
