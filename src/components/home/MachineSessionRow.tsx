/*
 * Draws a session as two lines, name and time above, activity and a waiting mark below, as one
 * slice of a card. The card has no view of its own here: each row paints its part of the
 * background, and the caller's first and last flags decide which corners are round and where a
 * separator goes. A press goes to the session's shared handlers, a long press opens its actions.
 */
import { memo, useMemo } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useSessionPressHandlers } from '@/hooks/useNavigateToSession';
import { useSessionActionAlert } from '@/hooks/useSessionQuickActions';
import type { SessionRowData } from '@/sync/storage/sessionRowData';
import { t } from '@/text/t';
import { formatSessionListTimestamp } from './sessionTimestamp';

interface Props {
    session: SessionRowData;
    /** The rows of a computer form one card. */
    first: boolean;
    /**
     * A row can be both first and last: a single session gets four round corners and no separator.
     */
    last: boolean;
}

/** A session in the card of its computer. */
export const MachineSessionRow = memo(({ session, first, last }: Props) => {
    const pressHandlers = useSessionPressHandlers(session.id);
    const showActions = useSessionActionAlert(session.id);
    // The text stays as it was written: a list that is open for hours does not change by itself.
    const timestamp = useMemo(() => formatSessionListTimestamp(session.lastActivityAt), [session.lastActivityAt]);
    // Both states mean that the session waits for the user, and they share one dot and one spoken
    // label.
    const waits = session.state === 'permission_required' || session.state === 'input_required';
    // The order matters twice. The pressed style comes last, so its background replaces the normal
    // one, and onLongPress follows the spread, so it wins over a long press handler from there.
    return (
        <Pressable
            role="button"
            style={({ pressed }) => [styles.row, first && styles.first, last && styles.last, pressed && styles.pressed]}
            {...pressHandlers}
            onLongPress={showActions}
        >
            <View style={styles.line}>
                <Text numberOfLines={1} style={styles.name}>
                    {session.name}
                </Text>
                <Text style={styles.time}>{timestamp}</Text>
            </View>
            <View style={styles.line}>
                <Text numberOfLines={1} style={styles.detail}>
                    {session.activitySummary ?? session.subtitle}
                </Text>
                {waits ? <View role="img" aria-label={t('status.permissionRequired')} style={styles.waits} /> : null}
            </View>
            {last ? null : <View style={styles.separator} />}
        </Pressable>
    );
});

/**
 * Rows carry no vertical margin, as a gap would split the card. The separator lies over the bottom
 * edge without adding height, and its left offset of 16 equals the row's padding, so it starts
 * where the text does. The detail text may shrink but does not grow, which keeps the dot right
 * behind a short text.
 */
const styles = StyleSheet.create((theme) => ({
    row: {
        gap: 2,
        marginHorizontal: 16,
        paddingHorizontal: 16,
        paddingVertical: 12,
        backgroundColor: theme.colors.surface,
    },
    first: { borderTopLeftRadius: 14, borderTopRightRadius: 14 },
    last: { borderBottomLeftRadius: 14, borderBottomRightRadius: 14 },
    pressed: { backgroundColor: theme.colors.surfacePressed },
    line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    name: {
        ...Typography.default('semiBold'),
        flex: 1,
        fontSize: 16,
        lineHeight: 22,
        color: theme.colors.text,
    },
    time: { fontSize: 13, fontVariant: ['tabular-nums'], color: theme.colors.textSecondary },
    detail: { flexShrink: 1, fontSize: 13, lineHeight: 18, color: theme.colors.textSecondary },
    waits: { width: 8, height: 8, borderRadius: 4, backgroundColor: theme.colors.textDestructive },
    separator: {
        position: 'absolute',
        right: 0,
        bottom: 0,
        left: 16,
        height: StyleSheet.hairlineWidth,
        backgroundColor: theme.colors.divider,
    },
}));
