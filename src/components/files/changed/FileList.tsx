/*
 * Draws rows of three kinds, headings, changed files and found files, in one virtualised list.
 * Taps go from the rows to `onOpen`. When the set of visible rows changes, their paths are
 * filtered and handed to `onChangesInSight`, if there is one.
 */
import { FlashList, type ViewToken } from '@shopify/flash-list';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { ListCell } from '@/components/kit/list/ListCell';
import { ListScrollView } from '@/components/kit/list/ListScrollView';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useKeyboardInset } from '@/hooks/useKeyboardInset';
import { useSafeArea } from '@/platform/screen/safeArea';
import { isFolder } from '@/sync/files/gitStatusFiles';
import { ChangedFileRow, FoundFileRow } from './FileRow';
import type { FileListRow } from './fileRows';

/**
 * Switches off the list's habit of holding visible rows in place when rows are added above them.
 * It stands outside the component so that each render passes the same object.
 */
const FROM_THE_TOP = { disabled: true };

interface FileListProps {
    rows: FileListRow[];
    onOpen: (path: string) => void;
    /** Called with the paths of the changed files that are in sight, once the list is at rest. */
    onChangesInSight?: (paths: string[]) => void;
}

/**
 * Made for flatMap: an empty array adds nothing, and a string is added whole. Deleted files and
 * folders are left out because neither has file contents to load.
 */
const changedPath = ({ item }: ViewToken<FileListRow>) =>
    item?.kind === 'changed' && item.file.status !== 'deleted' && !isFolder(item.file.fullPath)
        ? item.file.fullPath
        : [];

export function FileList({ rows, onOpen, onChangesInSight }: FileListProps) {
    // The footer is this high plus 16, so that the last row can be scrolled clear of the keyboard
    // and the screen's edge. With no keyboard and a bottom inset of 34, it is 50 high.
    const covered = useKeyboardInset() + useSafeArea().bottom;
    return (
        <FlashList
            data={rows}
            keyExtractor={({ key }) => key}
            getItemType={({ kind }) => kind}
            renderItem={({ item: row, index }) => {
                // The last row gets no divider: of 5 rows, those with index 0 to 3 have one.
                // Headings ignore this value.
                const shared = { onOpen, showDivider: index < rows.length - 1 };
                if (row.kind === 'changed') return <ChangedFileRow file={row.file} {...shared} />;
                if (row.kind === 'found') return <FoundFileRow file={row.file} {...shared} />;
                // The heading's colour is looked up by its group, so a new group needs a style of
                // the same name.
                return (
                    <Text role="heading" style={[styles.heading, styles[row.group]]}>
                        {row.title}
                    </Text>
                );
            }}
            onViewableItemsChanged={({ viewableItems }) => onChangesInSight?.(viewableItems.flatMap(changedPath))}
            ListFooterComponent={<View style={{ height: covered + 16 }} />}
            CellRendererComponent={ListCell}
            renderScrollComponent={ListScrollView}
            maintainVisibleContentPosition={FROM_THE_TOP}
            keyboardShouldPersistTaps="handled"
            keyboardDismissMode="on-drag"
        />
    );
}

const styles = StyleSheet.create((theme) => ({
    heading: {
        ...Typography.default('semiBold'),
        paddingHorizontal: 16,
        paddingTop: 16,
        paddingBottom: 6,
        fontSize: 14,
    },
    staged: { color: theme.colors.success },
    unstaged: { color: theme.colors.warning },
    found: { color: theme.colors.textSecondary },
}));
