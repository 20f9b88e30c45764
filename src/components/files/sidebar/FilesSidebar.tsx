import { useMemo } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { PageNotice } from '@/components/kit/PageNotice';
import { buildTree } from '@/sync/files/fileTree';
import { getGitStatusFiles } from '@/sync/files/gitStatusFiles';
import type { GitFileStatus, GitStatusFiles } from '@/sync/records';
import { useSessionGitStatus, useSessionGitStatusFiles } from '@/sync/storage/hooks/workingCopyHooks';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { SideChatPanel } from '../sideChat/SideChatPanel';
import type { SideChatControls } from '../sideChat/useSideChats';
import { AllFilesPanel } from './AllFilesPanel';
import { FileTree } from './FileTree';
import { PanelChoices } from './PanelChoices';
import { SidebarHeader, type SidebarHeaderProps } from './SidebarHeader';
import { useCollapsed } from './useCollapsed';
import { useFollowWorkingCopy } from './useFollowWorkingCopy';

interface FilesSidebarProps extends SidebarHeaderProps, SideChatControls {
    sessionId: string;
    selectedPath: string | null;
    onFilePress: (file: GitFileStatus) => void;
    onAllFilesFilePress: (path: string) => void;
}

/** After a failed load the last list stays. */
function storeChanges(pathKey: string, files: GitStatusFiles | null): void {
    if (files) storage.getState().applyGitStatusFiles(pathKey, files);
}

/** Beside a session on a desktop: its changed files, all its files and its side chats, one panel at a time. */
export function FilesSidebar(props: FilesSidebarProps) {
    const { sessionId, activePanel, selectedPath, onFilePress, onAllFilesFilePress } = props;
    useFollowWorkingCopy(sessionId, getGitStatusFiles, storeChanges);
    const changes = useSessionGitStatusFiles(sessionId);
    const summary = useSessionGitStatus(sessionId);
    const tree = useMemo(() => buildTree(changes?.stagedFiles.concat(changes.unstagedFiles) ?? []), [changes]);
    const collapsed = useCollapsed();
    if (activePanel === null) {
        return (
            <View style={styles.picker}>
                <PanelChoices {...props} asCards />
            </View>
        );
    }
    let panel = <SideChatPanel {...props} />;
    if (activePanel === 'allFiles') {
        panel = <AllFilesPanel sessionId={sessionId} selectedPath={selectedPath} onFilePress={onAllFilesFilePress} />;
    } else if (activePanel === 'changes') {
        panel =
            tree.length > 0 ? (
                <FileTree nodes={tree} collapsed={collapsed} selectedPath={selectedPath} onFilePress={onFilePress} />
            ) : (
                <PageNotice icon="checkmark" title={t('files.noChangesTitle')} text={t('files.noChangesSubtitle')} />
            );
    }
    return (
        <View style={styles.fill}>
            <SidebarHeader {...props} lines={activePanel === 'changes' && tree.length > 0 ? summary : null} />
            <View style={styles.fill}>{panel}</View>
        </View>
    );
}

const styles = StyleSheet.create({
    fill: { flex: 1 },
    picker: { flex: 1, justifyContent: 'center', gap: 10, padding: 20 },
});
