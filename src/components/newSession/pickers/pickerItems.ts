/*
 * Turns choices that are already loaded into plain rows for the new-session pickers, without state
 * or side effects. Computers, agents and modes become rows of one shared shape, so a single kind
 * of list can draw them all. The settings rows are built from the chosen permission, model and
 * effort, and the permission row takes its icon from the style lookup that works on the mode's
 * key.
 */
import type { MachineChoice } from '@/sync/machines/machineChoices';
import type { ModeChoices, ModeOption } from '@/sync/newSession/start/startModes';
import { formatLastSeen } from '@/sync/sessions/lastSeen';
import { t } from '@/text/t';

export interface NewSessionPickerItem {
    key: string;
    label: string;
    subtitle?: string;
    /** The last line is a path. */
    isPath?: boolean;
    /** The heading of its group. */
    section?: string;
    /** Drawn faintly, but it can be chosen. */
    dimmed?: boolean;
    /** The row stands for a project, not for a folder. */
    projectId?: string;
}

export function getComputerPickerItems(computers: readonly MachineChoice[]): NewSessionPickerItem[] {
    // Two filter passes keep the given order within each half and leave the input untouched:
    // offline A, online B, offline C, online D becomes B, D, A, C.
    return [...computers.filter(({ online }) => online), ...computers.filter(({ online }) => !online)].map(
        ({ id, name, online, activeAt }) => ({
            key: id,
            label: name,
            subtitle: online ? t('status.online') : t('status.lastSeen', { time: formatLastSeen(activeAt) }),
            dimmed: !online,
        }),
    );
}

export function getAgentPickerItems(harnesses: readonly { key: string; label: string }[]): NewSessionPickerItem[] {
    return harnesses.map(({ key, label }) => ({ key, label }));
}

/** Groups the models by their provider. Each group stands where its first model stood. */
export function getModePickerItems(options: readonly ModeOption[]): NewSessionPickerItem[] {
    const groups = new Map<string, NewSessionPickerItem[]>();
    for (const { key, name, description, providerId, providerName } of options) {
        // The id comes before the name, so two providers with one name but different ids stay
        // apart. Models with neither share one group, whose made-up key is never shown because
        // `section` is left undefined for them.
        const groupKey = providerId || providerName || '__models__';
        const group = groups.get(groupKey) ?? [];
        // Setting a key that a Map already holds does not move it, so the group keeps the place of
        // its first model.
        groups.set(groupKey, group);
        // A description that only repeats the provider would say the same as the heading.
        const subtitle = description && description !== providerName ? description : undefined;
        group.push({ key, label: name, subtitle, section: providerName || providerId || undefined });
    }
    return [...groups.values()].flat();
}

/**
 * `as const` keeps the icon names literal, which lets them fit the narrow `icon` type of the
 * settings rows.
 */
const PERMISSION_STYLES = [
    { keys: ['acceptEdits', 'auto_edit'], color: '#A78BFA', icon: 'play-forward' },
    { keys: ['plan'], color: '#5EABA4', icon: 'pause' },
    { keys: ['dontAsk', 'safe-yolo'], color: '#FBBF24', icon: 'play-forward' },
    { keys: ['bypassPermissions', 'yolo'], color: '#F87171', icon: 'play-forward' },
    { keys: ['read-only'], color: '#60A5FA', icon: 'pause' },
] as const;

export function resolvePermissionStyle(option: { key: string } | null | undefined) {
    // A missing option gives an undefined key, which matches no entry, so the result is null and
    // callers choose their own fallback.
    const style = PERMISSION_STYLES.find(({ keys }) => keys.some((key) => key === option?.key));
    return style ? { color: style.color, icon: style.icon } : null;
}

export interface NewSessionSettingsItem {
    key: keyof ModeChoices;
    label: string;
    value: string;
    icon: 'shield-outline' | 'play-forward' | 'pause' | 'cube-outline' | 'speedometer-outline';
}

/** Lists the settings that have more than one option. An effort is listed even if it has only one level. */
export function getSettingsItems(
    harness: string,
    { permission, model, effort }: ModeChoices,
): NewSessionSettingsItem[] {
    const items: NewSessionSettingsItem[] = [];
    if (permission.selected && permission.options.length > 1) {
        const label = t(
            harness === 'codex' ? 'agentInput.codexPermissionMode.title' : 'agentInput.permissionMode.title',
        );
        const icon = resolvePermissionStyle(permission.selected)?.icon ?? 'shield-outline';
        items.push({ key: 'permission', label, value: permission.selected.name, icon });
    }
    if (model.selected && model.options.length > 1) {
        items.push({
            key: 'model',
            label: t('agentInput.model.title'),
            value: model.selected.name,
            icon: 'cube-outline',
        });
    }
    if (effort.selected) {
        const label = t('agentInput.effort.title');
        items.push({ key: 'effort', label, value: effort.selected.name, icon: 'speedometer-outline' });
    }
    return items;
}
