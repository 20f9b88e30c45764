/*
 * Draws a radio group from groups of rows that were prepared elsewhere, and holds no state of its
 * own. Each row brings its label, its flags and its own choose function, so the list does not know
 * what is being chosen. A press runs that function and then tells the owner through onChosen. The
 * mark moves only when the owner passes in new rows with another isCurrent.
 */
import { Fragment } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { ProviderIcon } from '@/components/kit/marks/ProviderIcon';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { hapticsLight } from '@/platform/input/haptics';
import type { ChoiceGroup, ChoiceRow } from './modeChoices';

interface Props {
    /**
     * Serves both as the visible heading and as the name of the group for a screen reader.
     */
    title: string;
    /**
     * Group keys must differ from each other, and row keys must differ within their group, since
     * React tells the elements apart by them.
     */
    groups: readonly ChoiceGroup[];
    /** Shown if there is nothing to choose. */
    emptyText?: string;
    /**
     * Called after the row's own choose, and also when the row that is already current is pressed.
     */
    onChosen: () => void;
}

/** A titled list from which one row is chosen. */
export function ChoiceSection({ title, groups, emptyText, onChosen }: Props) {
    // The empty text needs every group to be without rows, which is also true of an empty list of
    // groups. A group with a title but no rows still shows its title.
    return (
        <View role="radiogroup" aria-label={title} style={styles.section}>
            <Text style={styles.title}>{title}</Text>
            {groups.map((group) => (
                <Fragment key={group.key}>
                    {group.title ? <Text style={styles.groupTitle}>{group.title}</Text> : null}
                    {group.rows.map((row) => (
                        <Choice key={row.key} row={row} onChosen={onChosen} />
                    ))}
                </Fragment>
            ))}
            {emptyText && groups.every(({ rows }) => rows.length === 0) ? (
                <Text style={styles.empty}>{emptyText}</Text>
            ) : null}
        </View>
    );
}

/**
 * One row as a radio button. The whole row takes the press, not just the circle.
 */
function Choice({ row, onChosen }: { row: ChoiceRow; onChosen: () => void }) {
    const { label, description, isCurrent, isDisabled, glyph, provider } = row;
    // Not reached for a disabled row, since Pressable then ignores the press. The choice is made
    // before onChosen, so an owner that reacts there finds it done.
    const choose = () => {
        hapticsLight();
        row.choose();
        onChosen();
    };
    // Later styles win: a current row that is held down shows the pressed background, not the
    // current one. The disabled style changes only the opacity, so a row that is both current and
    // disabled keeps its mark and is faded.
    return (
        <Pressable
            role="radio"
            aria-checked={isCurrent}
            disabled={isDisabled}
            style={({ pressed }) => [
                styles.row,
                isCurrent && styles.currentRow,
                pressed && styles.pressedRow,
                isDisabled && styles.disabledRow,
            ]}
            onPress={choose}
        >
            <View style={[styles.radio, isCurrent && styles.currentRadio]}>
                {isCurrent ? <View style={styles.dot} /> : null}
            </View>
            <View style={styles.words}>
                <View style={styles.nameLine}>
                    {glyph ? (
                        <Icon name={glyph} size={13} style={isCurrent ? styles.highlighted : styles.quiet} />
                    ) : null}
                    {provider ? <ProviderIcon kind={provider.kind} size={12} /> : null}
                    <Text numberOfLines={scaledLines(2)} style={[styles.name, isCurrent && styles.highlighted]}>
                        {label}
                    </Text>
                </View>
                {description ? (
                    <Text numberOfLines={scaledLines(3)} style={styles.description}>
                        {description}
                    </Text>
                ) : null}
            </View>
        </Pressable>
    );
}

/**
 * The row has a minimum height and no fixed one, so a label of two lines with a description makes
 * it taller. The words take the width left beside the circle, and the name may shrink within it,
 * so a long label wraps instead of running out of the row. The circle is 16 wide with a border of
 * 2, which leaves 12 inside: the dot of 6 has 3 free on each side.
 */
const styles = StyleSheet.create((theme) => ({
    section: { padding: 8 },
    title: {
        ...Typography.default('semiBold'),
        paddingHorizontal: 12,
        paddingVertical: 6,
        fontSize: 12,
        color: theme.colors.textSecondary,
    },
    groupTitle: {
        paddingHorizontal: 12,
        paddingTop: 8,
        paddingBottom: 4,
        fontSize: 12,
        color: theme.colors.textSecondary,
    },
    empty: { padding: 12, fontSize: 13, color: theme.colors.textSecondary },
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        minHeight: 44,
        gap: 12,
        paddingHorizontal: 12,
        paddingVertical: 6,
        borderRadius: 16,
    },
    currentRow: { backgroundColor: theme.colors.glass.divider },
    pressedRow: { backgroundColor: theme.colors.surfacePressed },
    disabledRow: { opacity: 0.55 },
    radio: {
        width: 16,
        height: 16,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: 8,
        borderWidth: 2,
        borderColor: theme.colors.radio.inactive,
    },
    currentRadio: { borderColor: theme.colors.radio.active },
    dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: theme.colors.radio.dot },
    words: { flex: 1 },
    nameLine: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    name: { flexShrink: 1, fontSize: 14, color: theme.colors.text },
    description: { fontSize: 12, color: theme.colors.textSecondary },
    highlighted: { color: theme.colors.radio.active },
    quiet: { color: theme.colors.textSecondary },
}));
