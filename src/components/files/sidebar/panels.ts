/*
 * Holds the panels' labels and icons and the pure rules for opening and closing them. The rules
 * return new settings and leave storing them to the caller.
 */
import type { LocalSettings, SidebarPanel } from '@/sync/storage/settings/localSettings';

export type SidebarPanelKey = SidebarPanel;
export type PanelSettings = Pick<LocalSettings, 'sidebarPanelsOpen' | 'sidebarPanelActive'>;

export const PANELS = {
    changes: { label: 'files.changes', icon: 'diff' },
    allFiles: { label: 'files.allFiles', icon: 'file-directory' },
    sideChat: { label: 'sideChat.panelTitle', icon: 'comment-discussion' },
} as const;

export const SIDEBAR_MIN_WINDOW = 1100;

export function activePanelOf({ sidebarPanelsOpen: open, sidebarPanelActive: active }: PanelSettings) {
    // The stored active panel may no longer be open. With ['changes', 'allFiles'] open and
    // 'sideChat' active, the last one, 'allFiles', is taken; with none open the result is null.
    return active && open.includes(active) ? active : (open.at(-1) ?? null);
}

export function withPanelOpen({ sidebarPanelsOpen: open }: PanelSettings, key: SidebarPanelKey): PanelSettings {
    // A panel that is already open keeps its place, so no key appears twice.
    return { sidebarPanelsOpen: open.includes(key) ? open : [...open, key], sidebarPanelActive: key };
}

export function withPanelClosed(settings: PanelSettings, key: SidebarPanelKey): PanelSettings {
    const sidebarPanelsOpen = settings.sidebarPanelsOpen.filter((open) => open !== key);
    // The old active panel is checked against the shortened list, so it stays unless it was the
    // one closed.
    return { sidebarPanelsOpen, sidebarPanelActive: activePanelOf({ ...settings, sidebarPanelsOpen }) };
}
