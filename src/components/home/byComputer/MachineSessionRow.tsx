/*
 * Draws one session as a slice of its computer's card: name and time above, and below them what
 * the session is doing, or its subtitle if there is no activity summary. `isRowFaded` and
 * `resolveFlatSessionRowPresentation` decide how the row looks, and the row only lays out their
 * answer. Its place in the card comes from the list through `first` and `last`, since a row cannot
 * see its neighbours.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { StartCutText } from '@/components/kit/StartCutText';
import { hasLargeLetters } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';
import { RowName, RowTime } from '../rows/rowParts';
import { SessionPressable } from '../rows/SessionPressable';
import { isRowFaded, resolveFlatSessionRowPresentation } from '../rows/sessionPresentation';
import { Attention } from './Attention';

interface Props {
    session: SessionRowData;
    /** The rows of a computer form one card, whose corners are on the first and the last row. */
    first: boolean;
    /**
     * The only session of a computer is both first and last: it gets all four round corners and no
     * separator.
     */
    last: boolean;
}

/** A session in the card of its computer. */
export const MachineSessionRow = memo(({ session, first, last }: Props) => {
    // Has to be known before the presentation, which takes it as an input. It stands last in the
    // spread there, so it wins over a field of the same name in the session.
    const faded = isRowFaded(session, session.archived);
    const { shimmerTitle, topRight } = resolveFlatSessionRowPresentation({ ...session, faded });
    // With large letters, the time beside the name would leave no room for it.
    const isStacked = hasLargeLetters();
    // Built once for two layouts. With normal letters the outer view is a line that holds name and
    // time side by side. With large ones the name gets a line of its own, and the outer view
    // stacks the time below it.
    const name = <RowName name={session.name} working={shimmerTitle} style={styles.name} />;
    return (
        <SessionPressable
            sessionId={session.id}
            isAtWork={shimmerTitle}
            style={[styles.row, first && styles.first, last && styles.last]}
        >
            <View style={[!isStacked && styles.line, faded && styles.faded]}>
                {isStacked ? <View style={styles.line}>{name}</View> : name}
                <RowTime session={session} />
            </View>
            <View style={[styles.line, faded && styles.faded]}>
                {session.activitySummary ? (
                    <Text numberOfLines={1} style={styles.detail}>
                        {session.activitySummary}
                    </Text>
                ) : (
                    <StartCutText style={styles.detail}>{session.subtitle}</StartCutText>
                )}
                {topRight.type === 'dot' ? <Attention state={session.state} tone={topRight.tone} /> : null}
            </View>
            {last ? null : <View style={styles.separator} />}
        </SessionPressable>
    );
});

/**
 * `faded` goes on the two lines of text and not on `row`, so the background and the separator of
 * the card stay solid. The separator is positioned absolutely and adds no height; its left edge of
 * 16 matches the row's padding, so it starts where the text does.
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
    line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    faded: { opacity: 0.6 },
    name: { ...Typography.default('semiBold'), fontSize: 16, lineHeight: 22, color: theme.colors.text },
    detail: { flex: 1, fontSize: 13, lineHeight: 18, color: theme.colors.textSecondary },
    separator: {
        position: 'absolute',
        right: 0,
        bottom: 0,
        left: 16,
        height: StyleSheet.hairlineWidth,
        backgroundColor: theme.colors.divider,
    },
}));
