/*
 * Draws one session as a row that can be pressed, held or swiped. The row gathers its actions and
 * its unread mark from hooks, and resolveFlatSessionRowPresentation decides from state, unread
 * mark and fading whether the title shimmers and whether a dot replaces the time. The small
 * components below draw the single parts from those decisions. Pressing, holding and archiving all
 * work on the same session id.
 */
import { memo, useMemo } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { ShimmerText } from '@/components/kit/ShimmerText';
import { StatusDot } from '@/components/kit/StatusDot';
import { Text } from '@/components/kit/Text';
import { KezGitLineChanges } from '@/components/session/GitLineChanges';
import { SessionShortcutHintBadge } from '@/components/shell/shortcutHints';
import { Typography } from '@/constants/Typography';
import { useSessionPressHandlers } from '@/hooks/useNavigateToSession';
import { useSessionActionAlert, useSessionArchiveAction } from '@/hooks/useSessionQuickActions';
import type { SessionRowData } from '@/sync/storage/sessionRowData';
import { t } from '@/text/t';
import type { FlatSessionRowData } from './flatSessionRows';
import { SessionAvatar } from './SessionAvatar';
import { SwipeToArchive } from './SwipeToArchive';
import {
    type DotTone,
    flatListBackgroundColor,
    resolveFlatSessionDotColor,
    resolveFlatSessionRowPresentation,
} from './sessionPresentation';
import { formatSessionListTimestamp } from './sessionTimestamp';
import { useLingeringUnread } from './useLingeringUnread';

/**
 * memo compares these one by one, so a change in a session must arrive as a new row object. One
 * changed in place would not be drawn.
 */
interface Props {
    row: FlatSessionRowData;
    selected: boolean;
    /**
     * Draws the line at the bottom edge, which begins under the text and not under the avatar.
     */
    showBorder: boolean;
    archived?: boolean;
}

/** A session across the whole width, with its place and its picture. A swipe puts it away. */
export const FlatSessionRow = memo(({ row, selected, showBorder, archived = false }: Props) => {
    const { session, projectName, workspaceName } = row;
    const { archiveSession, archivingSession } = useSessionArchiveAction(session.id);
    const showActions = useSessionActionAlert(session.id);
    const pressHandlers = useSessionPressHandlers(session.id);
    // The presentation goes by this value and not by session.hasUnread directly, so the hook has
    // the last word on when the mark goes away.
    const hasUnread = useLingeringUnread(session.id, session.hasUnread);
    // An archived session and one whose machine is offline look the same: a grey, half-transparent
    // avatar, paler lines and a quiet name.
    const faded = archived || session.machineOffline;
    const { shimmerTitle, topRight } = resolveFlatSessionRowPresentation({ state: session.state, hasUnread, faded });
    // onLongPress stands after the spread handlers, so it wins if they bring one of their own. The
    // swipe wraps the whole row and gets archivingSession to know that the archiving is under way.
    return (
        <SwipeToArchive sessionId={session.id} isArchiving={archivingSession} onArchive={archiveSession}>
            <Pressable
                role="button"
                aria-selected={selected}
                style={({ pressed }) => [styles.row, (selected || pressed) && styles.selected]}
                {...pressHandlers}
                onLongPress={showActions}
            >
                <View style={faded && styles.fadedAvatar}>
                    <SessionAvatar session={session} size={60} monochrome={faded} />
                </View>
                <View style={[styles.lines, faded && styles.fadedLines]}>
                    <View style={styles.line}>
                        <View style={styles.nameLane}>
                            <SessionName name={session.name} shimmers={shimmerTitle} faded={faded} />
                            <SessionShortcutHintBadge sessionId={session.id} />
                        </View>
                        <TopRight session={session} tone={topRight.type === 'dot' ? topRight.tone : null} />
                    </View>
                    <Text numberOfLines={1} style={styles.project}>
                        {projectName}
                    </Text>
                    <View style={styles.line}>
                        {workspaceName ? (
                            <View style={styles.workspaceLane}>
                                <Text numberOfLines={1} style={styles.workspace}>
                                    {workspaceName}
                                </Text>
                                <Icon name="git-branch-outline" size={13} style={styles.quiet} />
                            </View>
                        ) : null}
                        <View style={styles.rowEnd}>
                            {session.hasDraft ? <Icon name="pencil" size={13} style={styles.quiet} /> : null}
                            <SessionLineChanges session={session} />
                        </View>
                    </View>
                </View>
                {showBorder ? <View style={styles.border} /> : null}
            </Pressable>
        </SwipeToArchive>
    );
});

function SessionName({ name, shimmers, faded }: { name: string; shimmers: boolean; faded: boolean }) {
    // Read before the choice below, though only the shimmering name needs it: a hook has to run on
    // each render, whichever branch is taken.
    const { colors } = useUnistyles().theme;
    // The shimmering name gets its two colours as props, and faded has no effect on it. The plain
    // one is cut to a single line and turns quiet when faded.
    return shimmers ? (
        <ShimmerText text={name} style={styles.name} baseColor={colors.textSecondary} highlightColor={colors.text} />
    ) : (
        <Text numberOfLines={1} style={[styles.name, faded && styles.quiet]}>
            {name}
        </Text>
    );
}

/**
 * Puts the dot into words for a screen reader. It goes by the state and not by the tone: any state
 * but the two that wait for the user reads as unread. So it makes sense only while a dot is shown.
 */
function labelOf({ state }: SessionRowData): string {
    if (state === 'input_required') return t('status.inputRequired');
    return t(state === 'permission_required' ? 'status.permissionRequired' : 'status.unread');
}

/** The time of the last activity, or a dot in its place. */
function TopRight({ session, tone }: { session: SessionRowData; tone: DotTone | null }) {
    const { theme } = useUnistyles();
    // The text stays as it was written: a list that is open for hours does not change by itself.
    const timestamp = useMemo(() => formatSessionListTimestamp(session.lastActivityAt), [session.lastActivityAt]);
    // The time stays in the layout under the dot, only invisible, so the lane keeps its width and
    // height when the dot comes or goes. It is then hidden from screen readers too, and the
    // container speaks the label instead. With a null tone the spread adds nothing, and the time
    // is read as plain text.
    return (
        <View
            style={styles.topRight}
            {...(tone && { accessible: true, accessibilityRole: 'text', accessibilityLabel: labelOf(session) })}
        >
            <Text aria-hidden={tone !== null} numberOfLines={1} style={[styles.time, tone && styles.invisible]}>
                {timestamp}
            </Text>
            {tone ? (
                <StatusDot size={20} color={resolveFlatSessionDotColor(tone, theme)} style={styles.attention} />
            ) : null}
        </View>
    );
}

function SessionLineChanges({ session }: { session: SessionRowData }) {
    // null leaves the place empty. A count of 0 is not null and passes on to the component.
    if (session.gitChangedFiles === null) return null;
    // Missing line counts become 0, while countsExact is handed on as it is.
    return (
        <KezGitLineChanges
            changedFiles={session.gitChangedFiles}
            countsExact={session.gitCountsExact}
            insertions={session.gitInsertions ?? 0}
            deletions={session.gitDeletions ?? 0}
        />
    );
}

/**
 * Several numbers depend on each other. The border starts at 88: 16 of padding, 60 of avatar and
 * 12 of gap. The three lines are 22, 20 and 18 high, together 60 like the avatar, and rowEnd has a
 * minimum of 18 so that a row without a workspace keeps that height. Its automatic left margin
 * pushes the draft mark and the changes to the right even when nothing stands before them.
 * minWidth 0 lets a long name shrink and be cut instead of pushing the time out.
 */
const styles = StyleSheet.create((theme) => ({
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 12,
        paddingHorizontal: 16,
        paddingVertical: 12,
        backgroundColor: flatListBackgroundColor(theme),
    },
    selected: { backgroundColor: theme.colors.surfaceSelected },
    fadedAvatar: { opacity: 0.5 },
    lines: { flex: 1, minWidth: 0 },
    fadedLines: { opacity: 0.6 },
    line: { flexDirection: 'row', alignItems: 'center' },
    nameLane: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 6, minWidth: 0 },
    name: { ...Typography.default('semiBold'), flexShrink: 1, fontSize: 16, lineHeight: 22, color: theme.colors.text },
    quiet: { color: theme.colors.textSecondary },
    topRight: { minWidth: 56, marginLeft: 8, alignItems: 'flex-end', justifyContent: 'center' },
    time: { fontSize: 13, lineHeight: 22, fontVariant: ['tabular-nums'], color: theme.colors.textSecondary },
    invisible: { opacity: 0 },
    attention: { position: 'absolute', right: 0 },
    project: { fontSize: 14, lineHeight: 20, color: theme.colors.textSecondary },
    workspaceLane: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 4 },
    workspace: { flexShrink: 1, fontSize: 13, lineHeight: 18, color: theme.colors.textSecondary },
    rowEnd: { flexDirection: 'row', alignItems: 'center', minHeight: 18, marginLeft: 'auto' },
    border: {
        position: 'absolute',
        right: 0,
        bottom: 0,
        left: 88,
        height: StyleSheet.hairlineWidth,
        backgroundColor: theme.colors.divider,
    },
}));
