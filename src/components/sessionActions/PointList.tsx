/*
 * Draws the turns of a session as a group of radio buttons, or a spinner or message in their
 * place. It keeps no choice itself: a press reports the turn's id, and the parent passes the new
 * `selectedId` back down. Each row keeps its own age text up to date.
 */
import type { ReactElement } from 'react';
import { FlatList, Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Spinner } from '@/components/kit/Spinner';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { useAgingText } from '@/hooks/useAgingText';
import type { RewindPoint, RewindPointList } from '@/sync/ops/rewindPoints';
import { formatRelativeTime } from '@/sync/sessions/lastSeen';
import { t } from '@/text/t';
import { previewOf } from '@/utils/strings/previewOf';

interface PointListProps {
    /**
     * Null while the first list is loading, which is not the same as a list without turns.
     */
    list: RewindPointList | null;
    /**
     * Null if nothing is chosen, and then no row is marked.
     */
    selectedId: string | null;
    onSelect: (id: string) => void;
    /** Scrolls with the turns, below the last one. */
    note?: ReactElement;
}

/** The turns after which a copy may end, of which one is chosen. */
export function PointList({ list, selectedId, onSelect, note }: PointListProps) {
    if (!list) return <Spinner style={styles.message} />;
    // An error comes before any turns that the list may also hold. Without an error, an empty list
    // gets a text of its own. The note is shown in neither case, since it belongs to the scrolling
    // list.
    if (list.error !== null || list.points.length === 0) {
        return <Text style={[styles.message, styles.note]}>{list.error ?? t('session.duplicateSheetEmpty')}</Text>;
    }
    // The choice is no part of `data`, so `extraData` names it: `FlatList` draws its rows again
    // only when its props change. Keys are the turns' ids, by which rows keep their identity when
    // a new list arrives.
    return (
        <FlatList
            role="radiogroup"
            aria-label={t('session.duplicateSheetTitle')}
            data={list.points}
            extraData={selectedId}
            keyExtractor={({ id }) => id}
            style={styles.list}
            contentContainerStyle={styles.rows}
            ListFooterComponent={note}
            renderItem={({ item }) => (
                <PointRow point={item} isSelected={item.id === selectedId} onPress={() => onSelect(item.id)} />
            )}
        />
    );
}

/**
 * A component of its own because each row needs its own call of the `useAgingText` hook, which
 * could not be made inside `renderItem`.
 */
function PointRow({ point, isSelected, onPress }: { point: RewindPoint; isSelected: boolean; onPress: () => void }) {
    // Passes a function and not a finished text, so that the age can be worked out again as time
    // goes by.
    const age = useAgingText(() => formatRelativeTime(point.timestamp));
    return (
        <Pressable
            role="radio"
            aria-checked={isSelected}
            style={({ pressed }) => [styles.row, (isSelected || pressed) && styles.selected]}
            onPress={onPress}
        >
            <View style={styles.words}>
                <Text numberOfLines={scaledLines(3)} style={styles.text}>
                    {previewOf(point.text)}
                </Text>
                <Text style={styles.age}>{age}</Text>
            </View>
            {/* Always rendered, so that the text keeps its width when a mark appears. */}
            <Icon name="checkmark-circle" size={22} style={[styles.mark, isSelected && styles.markShown]} />
        </Pressable>
    );
}

/**
 * The list does not grow, so a few turns make a low sheet. It stops at 420 points and shrinks
 * below that if the sheet has less room. A row looks the same pressed as chosen, but only the
 * chosen one shows the mark.
 */
const styles = StyleSheet.create((theme) => ({
    note: { fontSize: 14, lineHeight: 20, color: theme.colors.textSecondary },
    message: { paddingVertical: 32, paddingHorizontal: 20, textAlign: 'center' },
    list: { flexGrow: 0, flexShrink: 1, maxHeight: 420 },
    rows: { gap: 2, paddingVertical: 4, paddingHorizontal: 8 },
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 12,
        paddingVertical: 10,
        paddingHorizontal: 12,
        borderRadius: 10,
    },
    selected: { backgroundColor: theme.colors.surfaceSelected },
    words: { flex: 1, gap: 2 },
    mark: { color: theme.colors.accent, opacity: 0 },
    markShown: { opacity: 1 },
    text: { fontSize: 15, lineHeight: 21, color: theme.colors.text },
    age: { fontSize: 12, lineHeight: 16, color: theme.colors.textSecondary },
}));
