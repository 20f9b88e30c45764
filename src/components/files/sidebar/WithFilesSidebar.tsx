/*
 * Puts the sidebar beside a session's screen, after a chain of conditions: a desktop, the user's
 * setting, loaded data, a wide enough window, and a session whose metadata allows both browsing
 * files and using the shell. If one fails, the screen is shown alone.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { useShownSession } from '@/components/session/screen/useShownSession';
import { desktop } from '@/platform/screen/desktop';
import { kezCanBrowseFiles, kezCanUseShell } from '@/sync/agents/kezCapabilities';
import { useSetting } from '@/sync/storage/hooks/accountHooks';
import { useIsDataReady } from '@/sync/storage/hooks/sessionHooks';
import { sidebarWidth } from '@/utils/sidebarWidth';
import { SIDEBAR_MIN_WINDOW } from './panels';
import { SessionSidebar } from './SessionSidebar';

/** A session's screen, and at its right the sidebar where a desktop has room for it and its user wants it. */
export function WithFilesSidebar({ sessionId, children }: { sessionId: string; children: ReactNode }) {
    if (!desktop) return children;
    // The key gives each session a sidebar of its own, so the marked file of one session does not
    // carry over to the next.
    return (
        <View style={styles.row}>
            <View style={styles.screen}>{children}</View>
            <SidebarIfWanted key={sessionId} sessionId={sessionId} />
        </View>
    );
}

/**
 * The window's width is followed in here, so a resize does not render the wrapper again.
 */
function SidebarIfWanted({ sessionId }: { sessionId: string }) {
    const { width } = useLayoutDimensions();
    const isWanted = useSetting('fileDiffsSidebar');
    const isDataReady = useIsDataReady();
    // A hook may not be called conditionally, so the conditions go into its argument, and null
    // stands for no session. The limit itself counts as wide enough.
    const session = useShownSession(isWanted && isDataReady && width >= SIDEBAR_MIN_WINDOW ? sessionId : null);
    if (!session || !kezCanBrowseFiles(session.metadata) || !kezCanUseShell(session.metadata)) return null;
    return <SessionSidebar session={session} width={sidebarWidth(width)} />;
}

const styles = StyleSheet.create({
    row: { flex: 1, flexDirection: 'row' },
    screen: { flex: 1 },
});
