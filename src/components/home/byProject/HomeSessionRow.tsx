/*
 * Draws a session as a single line with an avatar, its name and, at the right, either a dot or the
 * time. The presentation decides between the two, so a row never shows both. Whether the row is
 * from the archive is told by the list and not read from the session; this dims the whole row and
 * also takes part in the decision about the dot.
 */
import { memo } from 'react';
import { StyleSheet } from 'react-native-unistyles';
import { Avatar } from '@/components/kit/avatar/Avatar';
import { Typography } from '@/constants/Typography';
import { useSessionPressHandlers } from '@/hooks/navigation/useNavigateToSession';
import { rowAtWork } from '@/platform/screen/rowAtWork';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';
import { t } from '@/text/t';
import { RowName, RowTime, Spoken, ToneDot } from '../rows/rowParts';
import { isRowFaded, resolveFlatSessionRowPresentation } from '../rows/sessionPresentation';
import { RowPressable } from './RowPressable';

/** A session that belongs to no project: a bot, or one from the archive. */
export const HomeSessionRow = memo(({ session, archived }: { session: SessionRowData; archived: boolean }) => {
    const pressHandlers = useSessionPressHandlers(session.id);
    // Used only as an input for the presentation. The opacity follows `archived` alone, so a row
    // can count as faded without being drawn dimmer here.
    const faded = isRowFaded(session, archived);
    const { shimmerTitle, topRight } = resolveFlatSessionRowPresentation({ ...session, faded });
    return (
        <RowPressable
            {...rowAtWork(shimmerTitle, t('taskStatus.state.running'))}
            style={[styles.row, archived && styles.archived]}
            {...pressHandlers}
        >
            <Avatar
                id={session.avatarId}
                size={28}
                bot={session.botId !== null}
                imageUrl={session.avatarUri}
                thumbhash={session.avatarThumbhash}
            />
            <RowName name={session.name} working={shimmerTitle} style={styles.name} />
            {topRight.type === 'dot' ? (
                <Spoken state={session.state}>
                    <ToneDot size={10} tone={topRight.tone} />
                </Spoken>
            ) : (
                <RowTime session={session} />
            )}
        </RowPressable>
    );
});

/**
 * `archived` sits on the row itself, so the avatar and the dot or time are dimmed together with
 * the name.
 */
const styles = StyleSheet.create((theme) => ({
    row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 52, paddingHorizontal: 16 },
    archived: { opacity: 0.6 },
    name: { ...Typography.default('semiBold'), fontSize: 16, lineHeight: 22, color: theme.colors.text },
}));
