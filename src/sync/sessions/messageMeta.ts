import type { MessageMeta as WireMessageMeta } from '@/wire/messageMeta';
import { getAgentDefaultOverride, resolveAgentDefaultConfig, retirePermissionMode } from '../agents/agentDefaults';
import { agentTraitsOf } from '../agents/agentTraits';
import { kezSendsMessageReceipts } from '../agents/kezCapabilities';
import { isKezMetadata, isKezMetadataV1 } from '../agents/kezMetadata';
import {
    getKezComposerMode,
    getKezCurrentModel,
    getKezModels,
    getKezReasoningLevels,
    getKezReasoningSelection,
    getKezSelectedModelKey,
    splitKezModelKey,
} from '../agents/kezModels';
import {
    defaultsOnOffer,
    getDefaultModelKey,
    getEffortLevelsForModel,
    permissionModeSupportedByCli,
} from '../agents/modeOptions';
import type { Session } from '../records';
import type { Settings } from '../storage/settings/settings';
import { resolveSessionState } from './sessionState';

/**
 * The options that go to the agent with a message, as far as they depend on the session. A field that is left out is
 * not sent, and the agent keeps its present setting.
 */

export type MessageDeliveryMeta = Pick<WireMessageMeta, 'expectsAcceptance' | 'queuedWhileBusy'>;

export interface MessageModeMeta {
    permissionMode?: string;
    /** Null asks for the agent's default. */
    model?: string | null;
    modelProviderId?: string;
    effort?: string | null;
    serviceTier?: string | null;
}

type SessionChoices = Pick<Session, 'metadata' | 'permissionMode' | 'modelMode' | 'effortLevel' | 'serviceTier'>;

/** The session's command line is too old for the chosen mode. Thrown before anything is sent. */
export class UnsupportedPermissionModeError extends Error {
    override readonly name = 'UnsupportedPermissionModeError';

    constructor(
        readonly mode: string,
        readonly cliVersion: string,
    ) {
        super(
            `This session's Ombrix CLI (v${cliVersion}) does not support the '${mode}' permission mode. ` +
                'Pick a different mode for this session, or update the Ombrix CLI on that machine.',
        );
    }
}

/**
 * Empty for harnesses that do not confirm messages. An agent that only waits for an answer to its question is not busy.
 */
export function resolveMessageDeliveryMeta(
    session: Pick<Session, 'metadata' | 'agentState' | 'thinking'>,
    startsSession = false,
    hasUndeliveredMessage = false,
): MessageDeliveryMeta {
    if (!kezSendsMessageReceipts(session.metadata)) return {};
    const { agentState, thinking } = session;
    const state = resolveSessionState({ agentState, thinking, isOnline: true });
    const isBusy = hasUndeliveredMessage || state === 'thinking' || state === 'permission_required';
    return { expectsAcceptance: true, queuedWhileBusy: !startsSession && isBusy };
}

export function resolveMessageModeMeta(
    session: SessionChoices,
    settings?: Pick<Settings, 'agentDefaultOverrides'> | null,
    /** The permission mode of the newest message that had one. */
    sentMode?: string,
): MessageModeMeta {
    return isKezMetadataV1(session.metadata) ? kezModeMeta(session) : commandLineModeMeta(session, settings, sentMode);
}

function commandLineModeMeta(
    { metadata, permissionMode, modelMode, effortLevel }: SessionChoices,
    settings: Pick<Settings, 'agentDefaultOverrides'> | null | undefined,
    sentMode: string | undefined,
): MessageModeMeta {
    const flavor = metadata?.flavor;
    const version = metadata?.version;
    // A Kez session with the older layout names no flavor, and would get the overrides for Claude Code.
    const overrides = isKezMetadata(metadata) ? null : defaultsOnOffer(settings?.agentDefaultOverrides, metadata);
    const needsAll = agentTraitsOf(flavor)?.needsAllModes === true;
    const defaults = needsAll
        ? resolveAgentDefaultConfig(overrides, flavor, version)
        : getAgentDefaultOverride(overrides, flavor);

    // An agent stays in the last mode that it was sent. To leave that mode, it has to be sent the usual one.
    const usual = sentMode && resolveAgentDefaultConfig(overrides, flavor, version).permissionMode;
    const mode = retirePermissionMode(permissionMode || defaults.permissionMode || usual);
    if (mode && version && !permissionModeSupportedByCli(mode, version)) {
        throw new UnsupportedPermissionModeError(mode, version);
    }
    const model = modelMode || defaults.modelMode;
    const levels = getEffortLevelsForModel(flavor, model === 'default' ? getDefaultModelKey(flavor) : model);
    // Without a table nobody knows which effort levels a model lacks, so every level is sent.
    const hasTable = needsAll || levels.length > 0;
    const effort = [effortLevel, defaults.effortLevel].find(
        (level) => level && (!hasTable || levels.some(({ key }) => key === level)),
    );
    return {
        ...(mode && { permissionMode: mode }),
        ...(model && { model: model === 'default' ? null : model }),
        ...(effort ? { effort } : needsAll && { effort: null }),
    };
}

function kezModeMeta(session: SessionChoices): MessageModeMeta {
    const { metadata } = session;
    const composer = getKezComposerMode(metadata);
    const permissionMode =
        session.permissionMode ||
        composer?.permissionMode ||
        metadata?.currentOperatingModeCode ||
        metadata?.permissionMode ||
        metadata?.session?.permissionMode;
    const serviceTier = session.serviceTier === undefined ? composer?.serviceTier : session.serviceTier;

    const modelKey = session.modelMode ?? getKezSelectedModelKey(metadata);
    const levels = getKezReasoningLevels(metadata, modelKey);
    const effort =
        session.effortLevel && levels.includes(session.effortLevel)
            ? session.effortLevel
            : getKezReasoningSelection(metadata, modelKey);
    return {
        ...(permissionMode && { permissionMode }),
        ...kezModel(metadata, modelKey),
        ...(effort && { effort }),
        ...(serviceTier !== undefined && { serviceTier }),
    };
}

/** A chosen model is sent even if the catalogue no longer has it: the harness knows better. */
function kezModel(
    metadata: Session['metadata'],
    key: string | null,
): Pick<MessageModeMeta, 'model' | 'modelProviderId'> {
    const model =
        getKezModels(metadata).find((candidate) => candidate.key === key) ??
        (key === getKezSelectedModelKey(metadata) ? getKezCurrentModel(metadata) : null);
    if (model) return { model: model.id, modelProviderId: model.providerId };
    const ids = key === null ? null : splitKezModelKey(key);
    return ids ? { model: ids.modelId, modelProviderId: ids.providerId } : {};
}
