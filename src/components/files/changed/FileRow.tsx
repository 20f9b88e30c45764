/*
 * Draws one row of a file list, either for a changed file or for a search result. Both show an
 * icon, the name and the folder, and report the full path when tapped. A changed file also has a
 * coloured mark for its status. A deleted one cannot be opened, so its row shakes instead.
 */
import { useRef } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Shaker, type ShakerHandle } from '@/components/composer/popups/Shaker';
import { FileIcon } from '@/components/diff/FileIcon';
import { Icon, type OcticonName } from '@/components/kit/Icon';
import { Item } from '@/components/kit/list/Item';
import { Text } from '@/components/kit/Text';
import { isFolder } from '@/sync/files/gitStatusFiles';
import type { GitFileStatus } from '@/sync/records';
import type { FileEntry } from '@/sync/suggestions/fileEntries';
import { t } from '@/text/t';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { describeChange } from './fileRows';

interface RowProps<File> {
    file: File;
    showDivider: boolean;
    onOpen: (path: string) => void;
}

/**
 * The Record type makes the compiler ask for an icon for each status. The styles at the end of the
 * file use the same names as keys, so a new status needs an entry in both places.
 */
const MARKS: Record<GitFileStatus['status'], OcticonName> = {
    modified: 'diff-modified',
    added: 'diff-added',
    renamed: 'arrow-right',
    untracked: 'file',
    deleted: 'diff-removed',
};

/** Long names may differ at their end only, as those of a file and its test. */
const NAME_LINES = 4;

/**
 * The check for a folder looks at the name alone, so callers must pass the name as it was listed,
 * not the version marked for display.
 */
function EntryIcon(props: { fileName: string; size: number }) {
    if (!isFolder(props.fileName)) return <FileIcon {...props} />;
    return <Icon font="Octicons" name="file-directory" size={props.size} style={styles.folder} />;
}

export function ChangedFileRow({ file, showDivider, onOpen }: RowProps<GitFileStatus>) {
    // Filled only for a deleted file, since no other row is wrapped in a Shaker.
    const shaker = useRef<ShakerHandle>(null);
    const isDeleted = file.status === 'deleted';
    // The word beside the mark appears only for deleted files, so that their state does not rest
    // on the icon and its colour alone.
    const row = (
        <Item
            title={markTurningSigns(file.fileName)}
            titleLines={NAME_LINES}
            subtitle={describeChange(file)}
            icon={<EntryIcon fileName={file.fileName} size={32} />}
            rightElement={
                <View style={styles.mark}>
                    {isDeleted ? <Text style={[styles.word, styles.deleted]}>{t('files.deleted')}</Text> : null}
                    <Icon font="Octicons" name={MARKS[file.status]} size={16} style={styles[file.status]} />
                </View>
            }
            style={styles.row}
            showDivider={showDivider}
            onPress={() => (isDeleted ? shaker.current?.shake() : onOpen(file.fullPath))}
        />
    );
    // The wrapper comes and goes with the status, so React mounts the row anew when a file becomes
    // deleted or comes back.
    return isDeleted ? <Shaker ref={shaker}>{row}</Shaker> : row;
}

/**
 * An empty folder path means that the file lies at the top of the project, and the subtitle then
 * says so.
 */
export function FoundFileRow({ file, showDivider, onOpen }: RowProps<FileEntry>) {
    return (
        <Item
            title={markTurningSigns(file.fileName)}
            titleLines={NAME_LINES}
            subtitle={markTurningSigns(file.filePath) || t('files.projectRoot')}
            icon={<EntryIcon fileName={file.fileName} size={29} />}
            style={styles.row}
            showDivider={showDivider}
            onPress={() => onOpen(file.fullPath)}
        />
    );
}

/**
 * The last five styles are picked by a file's status. `deleted` colours the word as well as the
 * icon.
 */
const styles = StyleSheet.create((theme) => ({
    row: { paddingVertical: 8 },
    mark: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    word: { fontSize: 12 },
    folder: { color: '#007AFF' },
    modified: { color: '#FF9500' },
    added: { color: '#34C759' },
    renamed: { color: '#007AFF' },
    untracked: { color: theme.dark ? '#b0b0b0' : '#8E8E93' },
    deleted: { color: '#FF3B30' },
}));
