/*
 * Renders counts of added and removed lines as a small badge. `KezGitLineChanges` first has
 * `visibleKezGitLineChanges` decide whether there is anything to show, then places the same badge
 * at the end of a row.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { compactCount, type GitLineChangeCounts, type KezGitLines, visibleKezGitLineChanges } from './lineChanges';

/** "+12 -3", in the colours of a diff. */
export function GitLineChanges({ changes }: { changes: GitLineChangeCounts | null | undefined }) {
    // Missing counts draw nothing. A side that is zero is left out, so 12 insertions and 0
    // deletions read "+12".
    if (!changes) return null;
    return (
        <View style={styles.badge}>
            {changes.approximate ? <Text style={styles.approximate}>≈</Text> : null}
            {changes.insertions > 0 ? <Text style={styles.added}>+{compactCount(changes.insertions)}</Text> : null}
            {changes.deletions > 0 ? <Text style={styles.removed}>-{compactCount(changes.deletions)}</Text> : null}
        </View>
    );
}

/** The changes that a Kez session reports, at the end of a row. */
export function KezGitLineChanges(lines: KezGitLines) {
    const changes = visibleKezGitLineChanges(lines);
    // Leaves before the wrapper is drawn, as its padding would otherwise take up room in the row.
    if (!changes) return null;
    return (
        <View style={styles.rowEnd}>
            <GitLineChanges changes={changes} />
        </View>
    );
}

/**
 * The automatic left margin pushes `rowEnd` to the far side, and neither style shrinks, so a long
 * neighbour has to give way.
 */
const styles = StyleSheet.create((theme) => ({
    badge: { flexDirection: 'row', alignItems: 'center', flexShrink: 0, gap: 4 },
    rowEnd: { flexDirection: 'row', flexShrink: 0, marginLeft: 'auto', paddingLeft: 8 },
    approximate: { fontSize: 11, color: theme.colors.textSecondary },
    added: { ...Typography.default('semiBold'), fontSize: 11, color: theme.colors.gitAddedText },
    removed: { ...Typography.default('semiBold'), fontSize: 11, color: theme.colors.gitRemovedText },
}));
