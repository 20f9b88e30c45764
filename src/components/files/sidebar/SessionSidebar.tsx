/*
 * Feeds the sidebar from the local settings and turns its events into changes of those settings or
 * into navigation. Opening, selecting and closing a panel go through the pure rules in panels.ts,
 * and the stored result comes back through the setting hooks. Side chats have a hook of their own,
 * which is handed the means to open and close their panel. Zen mode slides the column away, but
 * this component stays mounted, so the marked file survives it.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { getFileRoute } from '@/sync/files/fileAddress';
import { spellListedPath } from '@/sync/files/sessionFileLinks';
import type { Session } from '@/sync/records';
import { useLocalSetting } from '@/sync/storage/hooks/accountHooks';
import { storage } from '@/sync/storage/storage';
import { getSessionRoute } from '@/utils/addresses/notificationRouting';
import { useSideChats } from '../sideChat/useSideChats';
import { FilesSidebar } from './FilesSidebar';
import { activePanelOf, type SidebarPanelKey, withPanelClosed, withPanelOpen } from './panels';
import { SlidingColumn } from './SlidingColumn';

/**
 * Reads the settings at the moment of the call, not those of the last render, so a change builds
 * on what is stored by then.
 */
const change = (rule: typeof withPanelOpen, key: SidebarPanelKey) => {
    const { localSettings, applyLocalSettings } = storage.getState();
    applyLocalSettings(rule(localSettings, key));
};
/**
 * Also serves as onSelectPanel: for a panel that is already open the rule leaves the list as it is
 * and only makes the panel active.
 */
const openPanel = (key: SidebarPanelKey) => change(withPanelOpen, key);
/**
 * Lives outside the component, so the hook gets the same object on each render.
 */
const sideChatPanel = { open: () => openPanel('sideChat'), close: () => change(withPanelClosed, 'sideChat') };

/** Connects the sidebar to the settings, to the session's side chats, and to the screens that its files open. */
export function SessionSidebar({ session, width }: { session: Session; width: number }) {
    const router = useRouter();
    const isZen = useLocalSetting('zenMode');
    const sidebarPanelsOpen = useLocalSetting('sidebarPanelsOpen');
    const sidebarPanelActive = useLocalSetting('sidebarPanelActive');
    const { controls, closeAll } = useSideChats(session, sideChatPanel);
    // A file opens on a screen of its own. When the user comes back, the last opened file is marked.
    const [openedPath, setOpenedPath] = useState<string | null>(null);
    return (
        <SlidingColumn width={width} isShown={!isZen}>
            <FilesSidebar
                {...controls}
                sessionId={session.id}
                selectedPath={openedPath}
                openPanels={sidebarPanelsOpen}
                activePanel={activePanelOf({ sidebarPanelsOpen, sidebarPanelActive })}
                onOpenPanel={openPanel}
                onSelectPanel={openPanel}
                onClosePanel={(key) => (key === 'sideChat' ? closeAll() : change(withPanelClosed, key))}
                onFilePress={({ fullPath }) => {
                    setOpenedPath(fullPath);
                    // The path has to be encoded to remain one parameter: `src/a&b.ts` becomes
                    // `src%2Fa%26b.ts`. Left bare, the `&` would cut it off.
                    router.push(`${getSessionRoute(session.id)}/changes?file=${encodeURIComponent(fullPath)}`);
                }}
                onAllFilesFilePress={(path) => {
                    // Keeps the path as the list spells it, because the mark is set by that
                    // spelling. Only the route gets the converted one.
                    setOpenedPath(path);
                    router.push(getFileRoute(session.id, spellListedPath(path)));
                }}
            />
        </SlidingColumn>
    );
}
