import { Pressable } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { touchMargin } from '@/components/kit/buttons/touchMargin';
import type { DiffHunkRow } from '@/diff/model';
import { t } from '@/text/t';
import { Text, View } from './bareViews';
import type { RowLook } from './useRowLook';

/** Adds to a row of the usual 18 points what it lacks to 44, the height that a finger needs. */
const MARGIN = 13;
/** Git writes up to 80 characters, but a patch may come from anywhere. */
const LONGEST_SECTION = 500;

/**
 * The row above a hunk. If lines are hidden above the hunk and `onExpandContext` can fetch them, a press shows them.
 */
export function HunkBar({ row, look }: { row: DiffHunkRow; look: RowLook }) {
    const { hidden, text, section } = row;
    const onPress = hidden ? look.onExpandContext : undefined;
    const bar = (
        <View style={look.styles.hunkBar}>
            <Text allowFontScaling={false} numberOfLines={1} selectable={false} style={look.styles.hunkText}>
                {hidden ? `${onPress ? '⤢' : '⋯'} ${t('diff.unchangedLines', { count: hidden })}` : text}
                {section !== '' && <Text style={look.styles.section}>{`   ${section.slice(0, LONGEST_SECTION)}`}</Text>}
            </Text>
        </View>
    );
    if (!onPress) return bar;
    return (
        <Pressable role="button" hitSlop={MARGIN} style={styles.target} onPress={() => onPress(row)}>
            {bar}
        </Pressable>
    );
}

const styles = StyleSheet.create({
    // Above the next lines, which would otherwise take the presses on this row's margin.
    target: { zIndex: 1, ...touchMargin(MARGIN) },
});
