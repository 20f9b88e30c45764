/*
 * Works out the full composer state of a Kez session: choices held on the session win, and what
 * they leave open is filled from the metadata. Running the same composition a second time with
 * those choices and the metadata's draft taken away shows whether the modes depend on the draft.
 * Neither function changes the session or the store.
 */
import { deepEqual } from '@/utils/values/deepEqual';
import type { KezComposerDraft } from '@/wire/metadata';
import {
    getKezComposerMode,
    getKezModels,
    getKezReasoningSelection,
    getKezSelectedModelKey,
    splitKezModelKey,
} from '../agents/kezModels';
import type { Session } from '../records';

/**
 * The composer's state as the session's metadata holds it: always complete, and with an effort and a service tier that
 * the model offers.
 */
export function composeKezDraft(session: Session): KezComposerDraft {
    const { metadata } = session;
    const mode = getKezComposerMode(metadata);
    const chosen = splitKezModelKey(session.modelMode ?? '');
    const modelKey = chosen ? session.modelMode : getKezSelectedModelKey(metadata);
    const model = getKezModels(metadata).find(({ key }) => key === modelKey);
    const named = splitKezModelKey(modelKey ?? '');

    const chosenEffort = session.effortLevel;
    // A model that is not in the list cannot be checked, so the chosen effort is kept. With a
    // listed model offering only "low", a chosen "high" is dropped and the fallbacks below decide.
    const effortFits = chosenEffort && (!model || model.thinkingLevels.includes(chosenEffort));
    // Undefined means no choice was made and falls back on the metadata, while null is a choice of
    // no tier and stops there.
    const tier =
        session.serviceTier !== undefined
            ? session.serviceTier
            : (mode?.serviceTier ?? metadata?.session?.serviceTier ?? null);
    const tierFits = tier !== null && (!model || model.serviceTiers.includes(tier));

    return {
        text: session.draft ?? '',
        providerId: model?.providerId ?? named?.providerId ?? '',
        modelId: model?.id ?? named?.modelId ?? '',
        effort:
            (effortFits ? chosenEffort : null) ??
            getKezReasoningSelection(metadata, modelKey) ??
            model?.defaultThinkingLevel ??
            mode?.effort ??
            metadata?.currentThoughtLevelCode ??
            '',
        serviceTier: tierFits ? tier : null,
        permissionMode:
            session.permissionMode ||
            mode?.permissionMode ||
            metadata?.currentOperatingModeCode ||
            metadata?.permissionMode ||
            metadata?.session?.permissionMode ||
            '',
    };
}

/** Whether the composer would show other modes if the session's metadata held no draft: those of the last message. */
export function holdsModesByDraft(session: Session): boolean {
    // The text stays in both states, so only modes can differ. The tier is undefined because null
    // would count as a choice.
    const unset = { permissionMode: null, modelMode: null, effortLevel: null, serviceTier: undefined };
    const metadata = session.metadata && { ...session.metadata, draft: null };
    return !deepEqual(composeKezDraft(session), composeKezDraft({ ...session, ...unset, metadata }));
}
