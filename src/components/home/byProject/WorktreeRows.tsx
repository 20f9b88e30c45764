/*
 * Draws the rows below a project: its worktrees and, if there are more than the preview holds, the
 * toggle for the rest. Both kinds begin with a Branch, so their pieces of line join into one tree
 * under the project's avatar. A worktree's row takes its press handlers from its session, while
 * the toggle only reports its project id to onToggle and keeps no state of its own.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { useSessionPressHandlers } from '@/hooks/navigation/useNavigateToSession';
import { rowAtWork } from '@/platform/screen/rowAtWork';
import { t } from '@/text/t';
import { AttentionDot, RowGitChanges, RowName } from '../rows/rowParts';
import type { WorktreeToggle } from './projectHomeRows';
import { type DrawnWorktree, isFaded, sameWorktree } from './projectRowLooks';
import { RowPressable } from './RowPressable';
import { treeStyles } from './treeStyles';

/**
 * The trunk runs through the full height of a row that has another below it. In the last one
 * trunkEnd stops it at 50%, the height at which the elbow starts.
 */
const Branch = ({ isLast }: { isLast: boolean }) => (
    <>
        <View style={[treeStyles.trunk, isLast && treeStyles.trunkEnd]} />
        <View style={treeStyles.elbow} />
    </>
);

/** A worktree, with its part of the line that connects it to its project. */
export const WorktreeRow = memo(
    ({ worktree, last }: { worktree: DrawnWorktree; last: boolean }) => {
        const { workspaceName, projectName, session, working, blocked, unread } = worktree;
        // Only a missing workspace name falls back to the project's name.
        const name = workspaceName ?? projectName;
        const pressHandlers = useSessionPressHandlers(session.id);
        return (
            <RowPressable
                {...rowAtWork(working, t('taskStatus.state.running'))}
                style={[styles.row, isFaded(session, worktree) && styles.faded]}
                {...pressHandlers}
            >
                <Branch isLast={last} />
                <RowName name={name} working={working} style={styles.name} />
                <AttentionDot blocked={blocked} unread={unread} />
                <RowGitChanges session={session} />
            </RowPressable>
        );
    },
    (before, next) => before.last === next.last && sameWorktree(before.worktree, next.worktree),
);

/**
 * The toggle row's memo has no comparison of its own, so both props are compared by identity: a
 * new callback on each render of the list would draw the row again.
 */
interface ToggleProps {
    toggle: WorktreeToggle;
    onToggle: (projectId: string) => void;
}

/** Shows the other worktrees of a project, and hides them again. */
export const WorktreeToggleRow = memo(({ toggle, onToggle }: ToggleProps) => {
    const { projectId, worktreeCount, expanded, blocked, unread } = toggle;
    // The count is that of all worktrees, not of the hidden ones: with four worktrees and three
    // shown, the label gets 4.
    const label = expanded
        ? t('sidebar.showFewerWorkspaces')
        : t('sidebar.showAllWorkspaces', { count: worktreeCount });
    // The toggle stands below the worktrees, so its branch is the one that ends the line, and
    // projectRows marks no worktree as last when there is a toggle.
    return (
        <RowPressable
            aria-label={label}
            aria-expanded={expanded}
            style={styles.row}
            onPress={() => onToggle(projectId)}
        >
            <Branch isLast />
            <View style={styles.toggle}>
                <Text numberOfLines={1} style={styles.toggleText}>
                    {label}
                </Text>
                <Icon name={expanded ? 'chevron-up' : 'chevron-down'} size={14} style={styles.toggleIcon} />
            </View>
            <AttentionDot blocked={blocked} unread={unread} />
        </RowPressable>
    );
});

/**
 * The left padding of 56 puts names under the project's name, which starts after 16 of padding, 28
 * of avatar and 12 of gap.
 */
const styles = StyleSheet.create((theme) => ({
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 12,
        minHeight: 44,
        paddingLeft: 56,
        paddingRight: 16,
    },
    faded: { opacity: 0.6 },
    name: { fontSize: 15, lineHeight: 20, color: theme.colors.text },
    toggle: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 6, minWidth: 0 },
    toggleText: { flexShrink: 1, fontSize: 14, lineHeight: 20, color: theme.colors.textSecondary },
    toggleIcon: { color: theme.colors.textSecondary },
}));
