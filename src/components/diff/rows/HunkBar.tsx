import { Pressable } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { touchMargin } from '@/components/kit/buttons/touchMargin';
import type { DiffHunkRow } from '@/diff/model';
import { t } from '@/text/t';
import { Text, View } from './bareViews';
import type { RowLook } from './useRowLook';

/** Makes a row of the usual 18 points 44 to touch. */
const MARGIN = 13;
/** Git writes up to 80, but a patch may come from anywhere. */
const LONGEST_SECTION = 500;

/** The row above a hunk. One that hides lines opens them on a press, where somebody can fetch them. */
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
    // Above the lines that follow, which would take the presses on its margin.
    target: { zIndex: 1, ...touchMargin(MARGIN) },
});
