/*
 * Draws a tree of files as a flat, recycled list of folder and file rows. treeRows turns the nodes
 * and the set of collapsed paths into rows with a depth; pressing a folder toggles its path in
 * that set, and pressing a file hands its record to the caller. Which folders are collapsed and
 * which file is selected is kept outside, so the rows just reflect what they are given.
 */
import { FlashList } from '@shopify/flash-list';
import { Pressable } from 'react-native';
import Animated, { useAnimatedStyle, withTiming } from 'react-native-reanimated';
import { StyleSheet } from 'react-native-unistyles';
import { FileIcon } from '@/components/diff/FileIcon';
import { Icon } from '@/components/kit/Icon';
import { ListCell } from '@/components/kit/list/ListCell';
import { ListScrollView } from '@/components/kit/list/ListScrollView';
import { chevronTurn } from '@/components/kit/motion/motion';
import { Text } from '@/components/kit/Text';
import { type FileTreeNode, type FileTreeRow, treeRows } from '@/sync/files/fileTree';
import type { GitFileStatus, ProjectFile } from '@/sync/records';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import type { Collapsed } from './useCollapsed';

/**
 * The status is optional so that plain project files fit as well as files with a git status.
 * Without one, a file is never treated as deleted.
 */
type Listed = ProjectFile & Partial<Pick<GitFileStatus, 'status'>>;

interface FileTreeProps<File> {
    nodes: FileTreeNode<File>[];
    collapsed: Collapsed;
    selectedPath: string | null;
    onFilePress: (file: File) => void;
}

/**
 * Turns off the list's habit of holding the visible rows in place when its data changes. As a
 * constant it is the same object on every render.
 */
const FROM_THE_TOP = { disabled: true };

export function FileTree<File extends Listed>({ nodes, ...shared }: FileTreeProps<File>) {
    // The kind is part of the key because a deleted file and a folder that took its name can share
    // a path, and keys must differ. As the item type it keeps a folder's view from being reused
    // for a file, whose content is built differently.
    return (
        <FlashList
            data={treeRows(nodes, shared.collapsed.paths)}
            keyExtractor={({ node }) => `${node.kind}:${node.path}`}
            getItemType={({ node }) => node.kind}
            renderItem={({ item }) => <TreeRow {...item} {...shared} />}
            CellRendererComponent={ListCell}
            renderScrollComponent={ListScrollView}
            maintainVisibleContentPosition={FROM_THE_TOP}
            keyboardShouldPersistTaps="handled"
        />
    );
}

function TreeRow<File extends Listed>(props: FileTreeRow<File> & Omit<FileTreeProps<File>, 'nodes'>) {
    const { node, depth, collapsed, selectedPath, onFilePress } = props;
    // Each level moves the row by 10: depth 0 starts at 8, depth 3 at 38.
    const indent = { paddingLeft: 8 + depth * 10 };
    // The marked name is for display alone; the icon, the selection and the toggling use the name
    // and path as they are.
    const name = markTurningSigns(node.name);
    if (node.kind === 'dir') {
        // The set holds the closed folders, so a folder that nobody has touched counts as open.
        const isOpen = !collapsed.paths.has(node.path);
        return (
            <Pressable
                role="button"
                aria-expanded={isOpen}
                style={[styles.row, indent]}
                onPress={() => collapsed.toggle(node.path)}
            >
                {/* Without the key, the chevron of a reused row would turn for another folder. */}
                <Chevron key={node.path} isOpen={isOpen} />
                <Text style={[styles.name, styles.folder]}>{name}</Text>
            </Pressable>
        );
    }
    // A deleted file stays listed, dimmed and struck through, but cannot be pressed and is not
    // shown as selected even if its path is the selected one.
    const isDeleted = node.file.status === 'deleted';
    const isSelected = !isDeleted && node.path === selectedPath;
    return (
        <Pressable
            role="button"
            aria-current={isSelected}
            disabled={isDeleted}
            style={[styles.row, indent, isSelected && styles.selected, isDeleted && styles.dimmed]}
            onPress={() => onFilePress(node.file)}
        >
            <FileIcon fileName={node.name} size={18} />
            <Text style={[styles.name, isDeleted && styles.struck]}>{name}</Text>
        </Pressable>
    );
}

function Chevron({ isOpen }: { isOpen: boolean }) {
    // The style depends on isOpen, so a toggle runs it again and turns the same sign between
    // pointing right and pointing down.
    const turned = useAnimatedStyle(() => ({
        transform: [{ rotate: withTiming(isOpen ? '90deg' : '0deg', chevronTurn) }],
    }));
    return (
        <Animated.View style={turned}>
            <Icon font="Octicons" name="chevron-right" size={18} style={styles.folder} />
        </Animated.View>
    );
}

/**
 * Rows have a least height, not a fixed one, because a long name may take several lines. On the
 * web the outline is drawn 2 inside the row's edge.
 */
const styles = StyleSheet.create((theme) => ({
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 6,
        minHeight: 44,
        marginHorizontal: 8,
        paddingRight: 8,
        borderRadius: 10,
        _web: { outlineOffset: -2, _hover: { backgroundColor: theme.colors.surfacePressed } },
    },
    selected: { backgroundColor: theme.colors.surfaceSelected },
    dimmed: { opacity: 0.5 },
    // Long names are broken, not cut: they may differ at their end only.
    name: { flexShrink: 1, minWidth: 0, fontSize: 14, color: theme.colors.text },
    folder: { color: theme.colors.textSecondary },
    struck: { textDecorationLine: 'line-through' },
}));
