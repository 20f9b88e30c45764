/*
 * Draws one session as a single line: avatar, name, and at the right end either a coloured dot or
 * the time of its last activity. The presentation resolver chooses between the two and decides
 * whether the name is shown as working; the row only turns its answer into views. While both props
 * stay the same, a render of the parent does not reach it.
 */
import { memo, useMemo } from 'react';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Avatar } from '@/components/kit/avatar/Avatar';
import { StatusDot } from '@/components/kit/StatusDot';
import { Text } from '@/components/kit/Text';
import { useSessionPressHandlers } from '@/hooks/useNavigateToSession';
import type { SessionRowData } from '@/sync/storage/sessionRowData';
import { RowPressable } from './RowPressable';
import { RowName } from './rowParts';
import { resolveFlatSessionDotColor, resolveFlatSessionRowPresentation } from './sessionPresentation';
import { formatSessionListTimestamp } from './sessionTimestamp';

/** A session that belongs to no project: a bot, or one from the archive. */
export const HomeSessionRow = memo(({ session, archived }: { session: SessionRowData; archived: boolean }) => {
    const { theme } = useUnistyles();
    const pressHandlers = useSessionPressHandlers(session.id);
    // An offline computer and the archive both count as faded for the resolver, but only the
    // archive dims the row's style. A session outside the archive whose computer is offline passes
    // faded as true, yet does not get the opacity of 0.6.
    const faded = archived || session.machineOffline;
    // The computed value comes after the spread, so it wins over a field of the same name in the
    // session.
    const { shimmerTitle, topRight } = resolveFlatSessionRowPresentation({ ...session, faded });
    // The text stays as it was written: a list that is open for hours does not change by itself.
    const timestamp = useMemo(() => formatSessionListTimestamp(session.lastActivityAt), [session.lastActivityAt]);
    return (
        <RowPressable aria-label={session.name} style={[styles.row, archived && styles.archived]} {...pressHandlers}>
            <Avatar
                id={session.avatarId}
                size={28}
                bot={session.botId !== null}
                imageUrl={session.avatarUri}
                thumbhash={session.avatarThumbhash}
            />
            <RowName name={session.name} working={shimmerTitle} />
            {topRight.type === 'dot' ? (
                <StatusDot size={10} color={resolveFlatSessionDotColor(topRight.tone, theme)} />
            ) : (
                <Text style={styles.time}>{timestamp}</Text>
            )}
        </RowPressable>
    );
});

const styles = StyleSheet.create((theme) => ({
    row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 52, paddingHorizontal: 16 },
    archived: { opacity: 0.6 },
    time: { fontSize: 13, fontVariant: ['tabular-nums'], color: theme.colors.textSecondary },
}));
