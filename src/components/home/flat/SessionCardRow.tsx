/*
 * Draws one archived session as a slice of a day's card: its picture, its name, a line on where it
 * belongs and a line on its status. Colours, the dot and whether the session counts as connected
 * come from `presentSession`, while the status words come from a local hook that weighs the state
 * against unread messages. The rows have no space between them, so that with the corners rounded
 * by `first` and `last` they read as one card.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { ProviderIcon } from '@/components/kit/marks/ProviderIcon';
import { Spinner } from '@/components/kit/Spinner';
import { StatusDot } from '@/components/kit/StatusDot';
import { Text } from '@/components/kit/Text';
import { useIsSessionStarting } from '@/components/sessionActions/sessionTasks';
import { SessionShortcutHintBadge } from '@/components/shell/shortcutHints';
import { Typography } from '@/constants/Typography';
import { useWorkingWord } from '@/hooks/session/useSessionStatus';
import { useAgingText } from '@/hooks/useAgingText';
import { describeSessionState } from '@/sync/sessions/sessionState';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';
import { t } from '@/text/t';
import { lastPathSegment } from '@/utils/paths/lastPathSegment';
import { SessionPressable } from '../rows/SessionPressable';
import { presentSession } from '../rows/sessionPresentation';
import { toFlatSessionRow } from './flatSessionRows';
import { SessionAvatar } from './SessionAvatar';

interface Props {
    session: SessionRowData;
    selected: boolean;
    /** The rows of a day form one card, whose corners are on the first and the last row. */
    first: boolean;
    /**
     * A day with a single session sets both flags, which rounds all four corners. This one also
     * adds the space of 12 before whatever follows the card.
     */
    last: boolean;
}

/** An archived session, with what it was doing. */
export const SessionCardRow = memo(({ session, selected, first, last }: Props) => {
    // The theme is needed here as a value, beside the style sheet, because `presentSession` picks
    // the colours for this session from it.
    const { theme } = useUnistyles();
    const presentation = presentSession(theme, session);
    // The colour depends on the session, so it is joined to the fixed style during rendering.
    const statusStyle = [styles.status, { color: presentation.color }];
    // Empty parts drop out together with their separator: a model and a status without a summary
    // give "model · status". The hook in the middle of the array runs in each render and must not
    // be moved behind a condition.
    const status = [session.modelName, useStatusText(session), session.activitySummary].filter(Boolean).join(' · ');
    const isStarting = useIsSessionStarting(session.id);
    return (
        <SessionPressable
            sessionId={session.id}
            selected={selected}
            style={[styles.row, first && styles.first, last && styles.last]}
        >
            <View>
                <SessionAvatar session={session} size={48} monochrome={!presentation.isConnected} />
                {session.hasDraft ? (
                    <View style={styles.draft}>
                        <Icon name="pencil" size={11} style={styles.quiet} />
                    </View>
                ) : null}
            </View>
            <View style={styles.lines}>
                <View style={styles.line}>
                    <Text numberOfLines={1} style={[styles.name, !presentation.isConnected && styles.quiet]}>
                        {session.name}
                    </Text>
                    <SessionShortcutHintBadge sessionId={session.id} />
                    {isStarting ? <Spinner /> : null}
                </View>
                <View style={styles.line}>
                    {session.identityLine ? <ProviderIcon kind={session.providerKind} size={12} /> : null}
                    <Text numberOfLines={1} style={styles.subtitle}>
                        {subtitleOf(session)}
                    </Text>
                </View>
                <View style={styles.line}>
                    <StatusDot color={presentation.dotColor} isPulsing={presentation.isPulsing} />
                    <Text numberOfLines={1} style={statusStyle}>
                        {status}
                    </Text>
                </View>
            </View>
        </SessionPressable>
    );
});

/**
 * Takes the first line that has something to say. The order matters for a bot with a path: it
 * shows the folder and not its user name.
 */
function subtitleOf(session: SessionRowData): string {
    if (session.identityLine) return session.identityLine;
    // Only the last folder is shown, so "/home/ada/app" becomes "app". An empty path falls through
    // to the next line.
    if (session.path) return lastPathSegment(session.path);
    // For a bot the row helper gives "@" and the user name, or "@" alone if there is none.
    return session.botId === null ? session.subtitle : toFlatSessionRow(session).projectName;
}

/**
 * A missing `activeAt` is read as 0, so that the description below gets a number.
 */
function useStatusText({ state, hasUnread, activeAt = 0 }: SessionRowData): string {
    // Both hooks run before the returns below, even when their text is not used, because React
    // needs the same hooks in the same order in each render.
    const word = useWorkingWord(state);
    const text = useAgingText(() => describeSessionState(state, activeAt, word).statusText);
    // A session that waits for the user says so even when it is also unread. Unread plus a wanted
    // permission falls through to the described text, and unread with any other state shows the
    // unread label.
    if (state === 'input_required') return t('status.inputRequired');
    if (hasUnread && state !== 'permission_required') return t('status.unread');
    return text;
}

/**
 * At normal letter size the lines take 20 + 18 + 18 = 56, which with 24 of padding makes 80, so
 * `minHeight` sets the height of 88. The badge for a draft is a circle of 18 that sticks out by 2
 * at the corner of the picture.
 */
const styles = StyleSheet.create((theme) => ({
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 12,
        minHeight: 88,
        marginHorizontal: 16,
        paddingHorizontal: 16,
        paddingVertical: 12,
        backgroundColor: theme.colors.surface,
    },
    first: { borderTopLeftRadius: 12, borderTopRightRadius: 12 },
    last: { borderBottomLeftRadius: 12, borderBottomRightRadius: 12, marginBottom: 12 },
    draft: {
        position: 'absolute',
        right: -2,
        bottom: -2,
        width: 18,
        height: 18,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: 9,
        backgroundColor: theme.colors.surface,
    },
    lines: { flex: 1, minWidth: 0 },
    line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    name: { ...Typography.default('semiBold'), flexShrink: 1, fontSize: 15, lineHeight: 20, color: theme.colors.text },
    quiet: { color: theme.colors.textSecondary },
    subtitle: { flexShrink: 1, fontSize: 13, lineHeight: 18, color: theme.colors.textSecondary },
    status: { flexShrink: 1, fontSize: 12, lineHeight: 18 },
}));
