/*
 * Turns the mode props of the composer into titles, labels and rows that a menu can draw. Each row
 * carries its own `choose`, which hands the whole option to the matching callback from the props,
 * so the drawing code needs to know nothing about modes. The phone menu takes the rows as they
 * are, while the wide one passes them through `plainRows`. The `canChange…` checks tell whether
 * there is both a callback and something to choose from.
 */
import { isKezMetadata } from '@/sync/agents/kezMetadata';
import {
    getPermissionModeMenuLabel,
    groupModelModesByProvider,
    hackModes,
    MODEL_CHIP_LABEL_MAX_LENGTH,
    truncateModelLabel,
} from '@/sync/agents/modeLabels';
import { t } from '@/text/t';
import type { ModeProps } from '../agentInputProps';

/** The contents of the mode menus, without how they are drawn. */

export interface ChoiceRow {
    key: string;
    label: string;
    description?: string | null;
    isCurrent: boolean;
    /**
     * Left out for effort rows. Permission and model rows are disabled when their callback is
     * missing or the option itself is disabled.
     */
    isDisabled?: boolean;
    glyph?: ReturnType<typeof permissionKindIcon>;
    /**
     * Present only if the option names its provider; even then `kind` may be missing.
     */
    provider?: { kind?: string };
    /**
     * Does nothing when the props have no callback for this kind of choice.
     */
    choose(): void;
}

export interface ChoiceGroup {
    key: string;
    title?: string | null;
    rows: ChoiceRow[];
}

/**
 * Any other kind, null included, gets the folder.
 */
export function permissionKindIcon(kind: string | null | undefined) {
    if (kind === 'read-only') return 'lock-closed-outline';
    if (kind === 'safe-yolo') return 'shield-checkmark-outline';
    return kind === 'yolo' ? 'warning-outline' : 'folder-open-outline';
}

/** Daemons report the sandbox either as a flag or as its settings. Settings that do not say `enabled` count as on. */
function isSandboxed(sandbox: unknown): boolean {
    // `in` throws on a primitive and `typeof null` is 'object', so both are ruled out first. `{
    // network: false }` gives true, `{ enabled: null }` gives false.
    return typeof sandbox === 'object' && sandbox !== null && 'enabled' in sandbox ? !!sandbox.enabled : !!sandbox;
}

/**
 * Either source is enough, so this also works with an agent type and no metadata.
 */
const isHarness = ({ metadata, agentType }: ModeProps, name: string) => metadata?.flavor === name || agentType === name;
const isCodex = (modes: ModeProps) => !isKezMetadata(modes.metadata) && isHarness(modes, 'codex');

export function permissionControlLabel(modes: ModeProps): string {
    return t(isCodex(modes) ? 'agentInput.codexPermissionMode.title' : 'agentInput.permissionMode.title');
}

/**
 * Codex is tested first, so it wins if flavor and agent type name different harnesses.
 */
export function permissionMenuTitle(modes: ModeProps): string {
    return !isCodex(modes) && isHarness(modes, 'gemini')
        ? t('agentInput.geminiPermissionMode.title')
        : permissionControlLabel(modes);
}

/**
 * Every agent type but these three gets the Gemini label.
 */
export function agentLabel(agentType: string): string {
    const isNamed = agentType === 'claude' || agentType === 'codex' || agentType === 'openclaw';
    return t(`agentInput.agent.${isNamed ? agentType : 'gemini'}`);
}

/**
 * An empty list counts as nothing to change, just like a missing one.
 */
export const canChangePermission = (modes: ModeProps) =>
    !!modes.onPermissionModeChange && !!modes.availableModes?.length;
export const canChangeModel = (modes: ModeProps) => !!modes.onModelModeChange && !!modes.availableModels?.length;
export const canChangeEffort = (modes: ModeProps) =>
    !!modes.onEffortLevelChange && !!modes.availableEffortLevels?.length;

/** The chosen model, shortened for its control: at the beginning if the end alone tells it from another one. */
export function modelControlValue({ modelMode, availableModels = [] }: ModeProps): string | null {
    if (!modelMode) return null;
    const name = modelMode.name.trim();
    const label = truncateModelLabel(name);
    // Names are compared trimmed, so the chosen model's own entry is not its rival. 'GPT-6 Astra
    // Codex High' and 'GPT-6 Astra Codex Low' shorten to the same label, so the control shows
    // '…Astra Codex High'. 'Claude Opus 4.6 (Thinking)' has no rival among them and keeps 'Claude
    // Opus 4.6…'.
    const isOfAnother = (other: string) => other.trim() !== name && truncateModelLabel(other) === label;
    if (!availableModels.some((option) => isOfAnother(option.name))) return label;
    // One more letter tells whether a word begins there; a part of a word goes, unless it is long.
    return `…${name.slice(-MODEL_CHIP_LABEL_MAX_LENGTH - 1).replace(/^\S{0,8}\s+/, '')}`;
}

export function permissionRows({
    availableModes = [],
    permissionMode,
    onPermissionModeChange,
    metadata,
}: ModeProps): ChoiceRow[] {
    // Added only to the labels of the two keys tested below.
    const suffix = isSandboxed(metadata?.sandbox) ? ' (sandboxed)' : '';
    return hackModes(availableModes).map((option) => ({
        key: option.key,
        label: getPermissionModeMenuLabel(option) + (['bypassPermissions', 'yolo'].includes(option.key) ? suffix : ''),
        description: option.description,
        isCurrent: option.key === (permissionMode?.key ?? 'default'),
        isDisabled: !onPermissionModeChange || option.disabled,
        glyph: option.semanticKind ? permissionKindIcon(option.semanticKind) : undefined,
        choose: () => onPermissionModeChange?.(option),
    }));
}

/**
 * Without a current model no row is marked; permission rows fall back to 'default' instead.
 */
export function modelRows({ availableModels = [], modelMode, onModelModeChange }: ModeProps): ChoiceRow[] {
    return availableModels.map((option) => ({
        key: option.key,
        label: option.name,
        description: option.description,
        isCurrent: option.key === modelMode?.key,
        isDisabled: !onModelModeChange || option.disabled,
        provider: option.providerName ? { kind: option.providerKind } : undefined,
        choose: () => onModelModeChange?.(option),
    }));
}

/**
 * Each group passes the props on with its own models alone, so the current model and the callback
 * stay the same in all groups.
 */
export function modelGroups(modes: ModeProps): ChoiceGroup[] {
    return groupModelModesByProvider(modes.availableModels ?? []).map(({ key, title, models }) => ({
        key,
        title,
        rows: modelRows({ ...modes, availableModels: models }),
    }));
}

/**
 * These rows are never disabled; the menus show them only if `canChangeEffort` holds, which
 * requires the callback.
 */
export function effortRows({ availableEffortLevels = [], effortLevel, onEffortLevelChange }: ModeProps): ChoiceRow[] {
    return availableEffortLevels.map((option) => ({
        key: option.key,
        label: option.name,
        description: option.description,
        isCurrent: option.key === effortLevel?.key,
        choose: () => onEffortLevelChange?.(option),
    }));
}

/** The rows as the wide menu shows them: without icons, and none of them disabled. */
export function plainRows(rows: readonly ChoiceRow[]): ChoiceRow[] {
    // Fields are copied by name, so a field added to `ChoiceRow` does not reach the wide menu
    // until it is listed here.
    return rows.map(({ key, label, description, isCurrent, choose }) => ({
        key,
        label,
        description,
        isCurrent,
        choose,
    }));
}
