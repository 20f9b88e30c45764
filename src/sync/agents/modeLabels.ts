import type { ModelModeOption } from './modeTables';

/** The order of the permission modes in a picker, by the first word of their names. */
const permissionModeRanks = new Map([
    ['auto', 10],
    ['edits', 15],
    ['plan', 20],
    ['workspace', 30],
    ['read', 40],
    ['yolo', 50],
    ['full', 50],
    ['default', 100],
]);

export function getPermissionModeShortLabel(option: { name: string } | null | undefined): string | null {
    return option?.name.trim().split(/\s+/)[0] || null;
}

export function getPermissionModeMenuLabel(option: { name: string }): string {
    return option.name;
}

export function getPermissionModeRank(option: { name: string }): number {
    return permissionModeRanks.get(getPermissionModeShortLabel(option)?.toLowerCase() ?? '') ?? 90;
}

export function sortPermissionModes<Option extends { name: string }>(options: readonly Option[]): Option[] {
    return [...options].sort((first, second) => getPermissionModeRank(first) - getPermissionModeRank(second));
}

/** Some harnesses write a mode's name twice ("build, build"), or without a capital letter. */
export function hackMode<Option extends { key: string; name: string }>(option: Option): Option {
    const key = option.key.trim().toLowerCase();
    const name = option.name.trim().toLowerCase();
    if (name === 'build, build' || (key === 'build' && name === 'build')) return { ...option, name: 'Build' };
    if (name === 'plan/plan' || (key === 'plan' && name === 'plan')) return { ...option, name: 'Plan' };
    return option;
}

export function hackModes<Option extends { key: string; name: string }>(options: readonly Option[]): Option[] {
    return options.map(hackMode);
}

interface ModelProviderGroup {
    key: string;
    title: string | null;
    models: ModelModeOption[];
}

export function groupModelModesByProvider(options: readonly ModelModeOption[]): ModelProviderGroup[] {
    const groups = new Map<string, ModelProviderGroup>();
    for (const option of options) {
        const providerId = option.providerId?.trim();
        const key = providerId || '__models__';
        let group = groups.get(key);
        if (!group) {
            group = { key, title: (providerId && (option.providerName?.trim() || providerId)) || null, models: [] };
            groups.set(key, group);
        }
        group.models.push(option);
    }
    return [...groups.values()];
}

const leadingKezModels = new Set(['openai/gpt-6-astra', 'gpt-6-astra']);

/** Keeps providers together in the order in which they come, each with its leading model first. */
export function sortKezModelsForPicker<Model extends { providerId: string; id: string }>(
    models: readonly Model[],
): Model[] {
    const byProvider = new Map<string, { leading: Model[]; others: Model[] }>();
    for (const model of models) {
        let group = byProvider.get(model.providerId);
        if (!group) {
            group = { leading: [], others: [] };
            byProvider.set(model.providerId, group);
        }
        (leadingKezModels.has(model.id) ? group.leading : group.others).push(model);
    }
    return [...byProvider.values()].flatMap(({ leading, others }) => [...leading, ...others]);
}

/** The longest label that fits on the chip with the model's name. */
export const MODEL_CHIP_LABEL_MAX_LENGTH = 16;

/** Cuts at a blank when there is one near the end. */
export function truncateModelLabel(label: string, maxLength = MODEL_CHIP_LABEL_MAX_LENGTH): string {
    const trimmed = label.trim();
    if (trimmed.length <= maxLength) return trimmed;
    const cut = trimmed.slice(0, maxLength);
    const lastBlank = cut.lastIndexOf(' ');
    return `${lastBlank > 0 && lastBlank >= maxLength - 8 ? cut.slice(0, lastBlank) : cut.trimEnd()}…`;
}
