/** Keys that a keyboard beside the screen could press, and how texts name them. */

/** The key that is held together with the others. */
export type ShortcutModifier = 'meta' | 'control';

/** Pressed together with the modifier of the platform. */
export interface ShortcutChord {
    /** In lower case. */
    key: string;
    /** The position of the key on the keyboard, whatever is printed on it. */
    code: string;
    keyLabel: string;
    altKey?: boolean;
    shiftKey?: boolean;
}

export const GLOBAL_SHORTCUTS = [
    { id: 'commandPalette', key: 'k', code: 'KeyK', keyLabel: 'K' },
    { id: 'newSession', key: 'n', code: 'KeyN', keyLabel: 'N' },
    { id: 'settings', key: ',', code: 'Comma', keyLabel: ',' },
] as const satisfies readonly ({ id: string } & ShortcutChord)[];

/** Keyed by the ids of the actions in a session's menu. */
export const SESSION_ACTION_SHORTCUTS = {
    details: { key: 'o', code: 'KeyO', keyLabel: 'O', altKey: true },
    resume: { key: 'r', code: 'KeyR', keyLabel: 'R', altKey: true },
    fork: { key: 'f', code: 'KeyF', keyLabel: 'F', altKey: true },
    duplicate: { key: 'd', code: 'KeyD', keyLabel: 'D', altKey: true, shiftKey: true },
    'copy-metadata': { key: 'm', code: 'KeyM', keyLabel: 'M', altKey: true },
    'copy-metadata-and-logs': { key: 'm', code: 'KeyM', keyLabel: 'M', altKey: true, shiftKey: true },
    archive: { key: 'a', code: 'KeyA', keyLabel: 'A', shiftKey: true },
} as const satisfies Record<string, ShortcutChord>;

export const SIDEBAR_PICKER_SHORTCUTS = {
    changes: { key: 'c', code: 'KeyC', keyLabel: 'C', altKey: true },
    allFiles: { key: 'f', code: 'KeyF', keyLabel: 'F', altKey: true },
    newSideChat: { key: 's', code: 'KeyS', keyLabel: 'S', altKey: true },
} as const satisfies Record<string, ShortcutChord>;

/** What a browser says about its computer. */
interface HostPlatform {
    userAgentData?: { platform?: string };
    platform?: string;
    userAgent?: string;
}

export function getPreferredShortcutModifier(host: HostPlatform = {}): ShortcutModifier {
    const name = host.userAgentData?.platform || host.platform || host.userAgent || '';
    return /mac|iphone|ipad|ipod/i.test(name) ? 'meta' : 'control';
}

export const getShortcutModifierLabel = (modifier: ShortcutModifier): string => (modifier === 'meta' ? '⌘' : 'Ctrl');

/** `isBrowserSafe` adds the Alt key, without which a browser would take the shortcut for itself. */
export function formatShortcut(modifier: ShortcutModifier, keyLabel: string, isBrowserSafe = false): string {
    return formatShortcutChord(modifier, { keyLabel, altKey: isBrowserSafe });
}

export function formatShortcutChord(
    modifier: ShortcutModifier,
    { keyLabel, altKey, shiftKey }: Pick<ShortcutChord, 'keyLabel' | 'altKey' | 'shiftKey'>,
): string {
    const held = getShortcutModifierLabel(modifier);
    return modifier === 'meta'
        ? [altKey && '⌥', shiftKey && '⇧', held, keyLabel].filter(Boolean).join('')
        : [held, altKey && 'Alt', shiftKey && 'Shift', keyLabel].filter(Boolean).join('+');
}
