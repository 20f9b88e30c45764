/*
 * Draws one session as a full-width row of the flat list. The names of its place arrive ready in
 * the row data, while the shared presentation helper decides whether the title shimmers and what
 * stands at the top right. `SwipeToArchive` wraps the whole row and tells the content whether it
 * is moved, which disables the press target. The time, or the dot in its place, is built once and
 * then put in one of three spots, depending on the size of the letters and on whether the device
 * is a tablet.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useIsTablet } from '@/components/kit/dimensions/useLayoutDimensions';
import { Icon } from '@/components/kit/Icon';
import { hasLargeLetters, scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { KezGitLineChanges } from '@/components/session/GitLineChanges';
import { useSessionArchiveAction } from '@/components/sessionActions/useSessionQuickActions';
import { SessionShortcutHintBadge } from '@/components/shell/shortcutHints';
import { Typography } from '@/constants/Typography';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';
import { RowName, RowTime, Spoken, ToneDot } from '../rows/rowParts';
import { SessionPressable } from '../rows/SessionPressable';
import {
    type DotTone,
    flatListBackgroundColor,
    isRowFaded,
    resolveFlatSessionRowPresentation,
} from '../rows/sessionPresentation';
import type { FlatSessionRowData } from './flatSessionRows';
import { SessionAvatar } from './SessionAvatar';
import { SwipeToArchive } from './SwipeToArchive';
import { useLingeringUnread } from './useLingeringUnread';

interface Props {
    /**
     * The row is memoized and this object is compared by identity, so a newly built one renders
     * the row again even if its names are unchanged.
     */
    row: FlatSessionRowData;
    /** Null if the account has only one computer. */
    computerName: string | null;
    /**
     * Handed on to the pressable; the styles of the row itself do not depend on it.
     */
    selected: boolean;
    /**
     * The list passes the opposite of the item's `last`. In the flat list, a row above the heading
     * of a day still has its divider; the last row before the archive and the last archived row
     * have none.
     */
    showBorder: boolean;
    /**
     * Counts towards fading, together with the session itself.
     */
    archived?: boolean;
}

/** A session across the whole width, with its place and its picture. A swipe archives it. */
export const FlatSessionRow = memo(({ row, computerName, selected, showBorder, archived = false }: Props) => {
    const { session, projectName, workspaceName } = row;
    // The hook gives both the action and its progress. The progress goes back into
    // `SwipeToArchive`, which turns the gesture off while it is true.
    const { archiveSession, archivingSession } = useSessionArchiveAction(session.id);
    // The presentation gets this value and not the raw `session.hasUnread`, so a change of that
    // flag reaches the dot only by way of the hook.
    const hasUnread = useLingeringUnread(session.id, session.hasUnread);
    // Worked out once, because the picture, the lines, the colour of the name and the presentation
    // must all agree on it.
    const faded = isRowFaded(session, archived);
    // `shimmerTitle` goes to both the name and the pressable, so the two show work at the same
    // time. `topRight` has a tone only when its type is 'dot'.
    const { shimmerTitle, topRight } = resolveFlatSessionRowPresentation({ state: session.state, hasUnread, faded });
    // Exactly one of the three places below shows this element. With large letters it has a line
    // of its own, on a tablet too. Otherwise it stands beside the project on a tablet and beside
    // the name elsewhere. A change to one condition needs a matching change to the others, or the
    // time appears twice or not at all.
    const time = <TopRight session={session} tone={topRight.type === 'dot' ? topRight.tone : null} />;
    // With large letters, the time beside the name would leave no room for it. In a sidebar, it would leave room for
    // eight letters of the name.
    const isStacked = hasLargeLetters();
    const isInSidebar = useIsTablet();
    return (
        <SwipeToArchive sessionId={session.id} isArchiving={archivingSession} onArchive={archiveSession}>
            {(isMoved) => (
                <SessionPressable
                    sessionId={session.id}
                    selected={selected}
                    disabled={isMoved}
                    isAtWork={shimmerTitle}
                    style={styles.row}
                >
                    <View style={faded && styles.fadedAvatar}>
                        <SessionAvatar session={session} size={60} monochrome={faded} />
                    </View>
                    <View style={[styles.lines, faded && styles.fadedLines]}>
                        <View style={styles.line}>
                            <RowName
                                name={session.name}
                                working={shimmerTitle}
                                style={[styles.name, faded && styles.quiet]}
                            />
                            <SessionShortcutHintBadge sessionId={session.id} />
                            {isStacked || isInSidebar ? null : time}
                        </View>
                        {isStacked ? <View style={styles.line}>{time}</View> : null}
                        <View style={styles.line}>
                            <Text numberOfLines={1} style={styles.project}>
                                {projectName}
                            </Text>
                            {isInSidebar && !isStacked ? time : null}
                        </View>
                        {computerName ? (
                            <View style={styles.line}>
                                {/* The names of two computers often differ only at their ends. */}
                                <Text numberOfLines={scaledLines(2)} style={styles.place}>
                                    {computerName}
                                </Text>
                                <Icon name="desktop-outline" size={13} style={styles.placeIcon} />
                            </View>
                        ) : null}
                        <PlaceLine session={session} workspaceName={workspaceName} />
                    </View>
                    {showBorder ? <View style={styles.border} /> : null}
                </SessionPressable>
            )}
        </SwipeToArchive>
    );
});

/** The time of the last activity, or a dot in its place. */
function TopRight({ session, tone }: { session: SessionRowData; tone: DotTone | null }) {
    // With a tone, the time is still laid out but fully transparent. It keeps its width, so the
    // text beside it does not shift when the dot comes or goes.
    const time = <RowTime session={session} style={tone && styles.invisible} />;
    if (!tone) return <View style={styles.topRight}>{time}</View>;
    // The invisible time gives the box its size, and the dot lies over it by absolute position.
    // The time is hidden from screen readers as well, since nobody can see it; the state is spoken
    // instead.
    return (
        <Spoken state={session.state} style={styles.topRight}>
            <View aria-hidden>{time}</View>
            <ToneDot size={20} tone={tone} style={styles.attention} />
        </Spoken>
    );
}

/** The worktree, and what came of the work there: an unsent draft, changed lines. */
function PlaceLine({ session, workspaceName }: { session: SessionRowData; workspaceName: string | null }) {
    const { hasDraft, gitChangedFiles, gitCountsExact, gitInsertions, gitDeletions } = session;
    // Null and 0 changed files differ here: null means that there is no count to show, while 0
    // keeps the line and still renders the changes. Without this return, a session with none of
    // the three would get an empty line.
    if (!workspaceName && !hasDraft && gitChangedFiles === null) return null;
    // Without a worktree the first text is empty, and the automatic left margin of `rowEnd` still
    // pushes the pencil and the counts to the right edge. Missing insertions or deletions are
    // passed as 0.
    return (
        <View style={styles.line}>
            <Text numberOfLines={1} style={styles.place}>
                {workspaceName}
            </Text>
            {workspaceName ? <Icon name="git-branch-outline" size={13} style={styles.placeIcon} /> : null}
            <View style={styles.rowEnd}>
                {hasDraft ? <Icon name="pencil" size={13} style={styles.quiet} /> : null}
                {gitChangedFiles === null ? null : (
                    <KezGitLineChanges
                        changedFiles={gitChangedFiles}
                        countsExact={gitCountsExact}
                        insertions={gitInsertions ?? 0}
                        deletions={gitDeletions ?? 0}
                    />
                )}
            </View>
        </View>
    );
}

/**
 * The divider starts at 88 so that it lines up with the text: 16 of padding, 60 of picture and 12
 * of gap. Whoever changes one of these must change `left` too, and the `minHeight` of `lines`
 * follows the size of the picture. `topRight` and `attention` both ask for large letters, so the
 * box and its dot change sides together.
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
    fadedAvatar: { opacity: 0.5 },
    // At least as high as the picture, so that the name always stands at its top.
    lines: { flex: 1, minWidth: 0, minHeight: 60 },
    fadedLines: { opacity: 0.6 },
    line: { flexDirection: 'row', alignItems: 'center' },
    name: { ...Typography.default('semiBold'), fontSize: 16, lineHeight: 22, color: theme.colors.text },
    quiet: { color: theme.colors.textSecondary },
    topRight: hasLargeLetters()
        ? { justifyContent: 'center' }
        : { minWidth: 56, marginLeft: 8, alignItems: 'flex-end', justifyContent: 'center' },
    invisible: { opacity: 0 },
    attention: { position: 'absolute', [hasLargeLetters() ? 'left' : 'right']: 0 },
    project: { flex: 1, fontSize: 14, lineHeight: 20, color: theme.colors.textSecondary },
    place: { flexShrink: 1, fontSize: 13, lineHeight: 18, color: theme.colors.textSecondary },
    placeIcon: { marginLeft: 4, color: theme.colors.textSecondary },
    rowEnd: { flexDirection: 'row', alignItems: 'center', marginLeft: 'auto' },
    border: {
        position: 'absolute',
        right: 0,
        bottom: 0,
        left: 88,
        height: StyleSheet.hairlineWidth,
        backgroundColor: theme.colors.divider,
    },
}));
