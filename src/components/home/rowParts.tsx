/*
 * Draws the parts that rows on the home share: a name, a dot for attention and the changed lines
 * in git. The name and the dot depend only on their props and the theme, while the git part also
 * reads the session's status through a hook. A caller decides what counts as working, blocked or
 * unread.
 */
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { ShimmerText } from '@/components/kit/ShimmerText';
import { StatusDot } from '@/components/kit/StatusDot';
import { Text } from '@/components/kit/Text';
import { GitLineChanges } from '@/components/session/GitLineChanges';
import { rowLineChanges } from '@/components/session/lineChanges';
import { Typography } from '@/constants/Typography';
import type { SessionRowData } from '@/sync/storage/sessionRowData';
import { useSessionGitStatus } from '@/sync/storage/storageHooks';

interface RowNameProps {
    name: string;
    /** Something works on what the row names. */
    working: boolean;
    /**
     * Also the key of the text style in `styles`, so a new size needs an entry there.
     */
    size?: 'project' | 'worktree';
}

export function RowName({ name, working, size = 'project' }: RowNameProps) {
    const { text, textSecondary } = useUnistyles().theme.colors;
    return (
        <View style={styles.nameLane}>
            {working ? (
                <ShimmerText text={name} style={styles[size]} baseColor={textSecondary} highlightColor={text} />
            ) : (
                <Text numberOfLines={1} style={[styles[size], styles.name]}>
                    {name}
                </Text>
            )}
        </View>
    );
}

/** Whether an agent waits for the user, or has something new to read. */
export function AttentionDot({ blocked, unread }: { blocked: boolean; unread: boolean }) {
    const { accent, status } = useUnistyles().theme.colors;
    if (!blocked && !unread) return null;
    // Blocked wins if both are true: the dot then pulses in the working colour, and the accent
    // shows only for unread results.
    return <StatusDot size={7} color={blocked ? status.working : accent} isPulsing={blocked} />;
}

export function RowGitChanges({ session }: { session: SessionRowData }) {
    return <GitLineChanges changes={rowLineChanges(session, useSessionGitStatus(session.id))} />;
}

/**
 * `name` holds just the plain text's colour, since the shimmer gets its colours as props.
 * `minWidth: 0` lets the lane become narrower than a long name.
 */
const styles = StyleSheet.create((theme) => ({
    nameLane: { flex: 1, minWidth: 0 },
    project: { ...Typography.default('semiBold'), fontSize: 16, lineHeight: 22 },
    worktree: { fontSize: 15, lineHeight: 20 },
    name: { color: theme.colors.text },
}));
