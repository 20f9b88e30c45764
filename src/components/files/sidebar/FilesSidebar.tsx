/*
 * Renders the one panel that activePanel names: the tree of changed files, the list of all files,
 * or the side chats. With no active panel it shows the choices as cards and leaves out the header.
 * The git list and the line summary are read by hooks before the panel is chosen, so they are
 * followed whichever panel is in front. File presses leave through two callbacks, because the tree
 * hands over a git record and the full list hands over a path.
 */
import { useMemo } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { PageNotice } from '@/components/kit/PageNotice';
import { buildTree } from '@/sync/files/fileTree';
import type { GitFileStatus } from '@/sync/records';
import { useSessionGitStatus } from '@/sync/storage/hooks/workingCopyHooks';
import { t } from '@/text/t';
import { MissingChanges } from '../MissingChanges';
import { OldChangesBar } from '../NothingCame';
import { SideChatPanel } from '../sideChat/SideChatPanel';
import type { SideChatControls } from '../sideChat/useSideChats';
import { useGitStatusFiles } from '../useGitStatusFiles';
import { AllFilesPanel } from './AllFilesPanel';
import { FileTree } from './FileTree';
import { PanelChoices } from './PanelChoices';
import { SidebarHeader, type SidebarHeaderProps } from './SidebarHeader';
import { useCollapsed } from './useCollapsed';

interface FilesSidebarProps extends SidebarHeaderProps, SideChatControls {
    sessionId: string;
    selectedPath: string | null;
    onFilePress: (file: GitFileStatus) => void;
    onAllFilesFilePress: (path: string) => void;
}

/** Beside a session on a desktop: its changed files, all its files and its side chats, one panel at a time. */
export function FilesSidebar(props: FilesSidebarProps) {
    const { sessionId, activePanel, selectedPath, onFilePress, onAllFilesFilePress } = props;
    const summary = useSessionGitStatus(sessionId);
    // What remains in `asked` is the reason for a missing answer and, where asking again can help,
    // `retry`. MissingChanges and OldChangesBar both get it whole.
    const { state, ...asked } = useGitStatusFiles(sessionId);
    const changes = state.kind === 'listed' ? state.changes : null;
    // Staged files go in first, then unstaged ones, so a path found in both lists is passed twice.
    // The tree is built again only when `changes` is another object.
    const tree = useMemo(() => buildTree(changes?.stagedFiles.concat(changes.unstagedFiles) ?? []), [changes]);
    const collapsed = useCollapsed();
    // This return has to stay below the hooks, since React needs them in the same order on each
    // render.
    if (activePanel === null) {
        return (
            <View style={styles.picker}>
                <PanelChoices {...props} asCards />
            </View>
        );
    }
    // Stands for 'sideChat' unless a branch below replaces it. A replaced element is not mounted.
    let panel = <SideChatPanel {...props} />;
    if (activePanel === 'allFiles') {
        panel = <AllFilesPanel sessionId={sessionId} selectedPath={selectedPath} onFilePress={onAllFilesFilePress} />;
    } else if (activePanel === 'changes') {
        // The kind is checked before the tree's length, because the tree is also empty while
        // loading. "No changes" may appear only for a list that has come.
        if (state.kind !== 'listed') panel = <MissingChanges sessionId={sessionId} kind={state.kind} {...asked} />;
        else if (tree.length > 0) {
            panel = (
                <FileTree nodes={tree} collapsed={collapsed} selectedPath={selectedPath} onFilePress={onFilePress} />
            );
        } else {
            panel = (
                <PageNotice icon="checkmark" title={t('files.noChangesTitle')} text={t('files.noChangesSubtitle')} />
            );
        }
    }
    return (
        <View style={styles.fill}>
            <SidebarHeader {...props} lines={activePanel === 'changes' && tree.length > 0 ? summary : null} />
            {activePanel === 'changes' && state.kind === 'listed' ? (
                <OldChangesBar sessionId={sessionId} isOld={state.isOld} {...asked} />
            ) : null}
            <View style={styles.fill}>{panel}</View>
        </View>
    );
}

const styles = StyleSheet.create({
    fill: { flex: 1 },
    picker: { flex: 1, justifyContent: 'center', gap: 10, padding: 20 },
});
