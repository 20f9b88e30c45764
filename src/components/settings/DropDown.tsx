/*
 * Draws a settings row with its chosen value at the right and, while open, a radio group of
 * choices below. The parent owns the open state: a press only calls `onToggle`, and the row
 * follows when `isOpen` comes back changed. With large letters the value moves from the right side
 * into the subtitle, where it has the room to wrap.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Item, type ItemProps } from '@/components/kit/list/Item';
import { AnimatedCollapsible } from '@/components/kit/motion/AnimatedCollapsible';
import { hasLargeLetters, scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';

/**
 * The title also serves as the accessible name of the radio group.
 */
interface Props extends Pick<ItemProps, 'title' | 'subtitle' | 'icon'> {
    /** The chosen value in words. `sample` can show it as a picture, too. */
    value: string;
    /**
     * Stays at the right with large letters, too, when the words of the value move away.
     */
    sample?: ReactNode;
    /**
     * Turns the arrow, sets the row's expanded state and mounts the choices, which do not exist
     * while it is false.
     */
    isOpen: boolean;
    onToggle: () => void;
    /** The rows to choose from, shown while the row is open. */
    children: ReactNode;
}

/** A row that opens its choices under itself. */
export function DropDown({ value, sample, isOpen, onToggle, children, ...row }: Props) {
    const isStacked = hasLargeLetters();
    const chosen = (
        <View style={styles.chosen}>
            <View style={styles.words}>
                {sample}
                {isStacked ? null : (
                    <Text numberOfLines={scaledLines(2)} style={styles.value}>
                        {value}
                    </Text>
                )}
            </View>
            <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={20} style={styles.arrow} />
        </View>
    );
    // When stacked, a subtitle "Colours" and a value "Dark" become two lines. Without a subtitle
    // the filter drops the gap, so "Dark" stands alone with no empty line above it.
    return (
        <>
            <Item
                {...row}
                subtitle={isStacked ? [row.subtitle, value].filter(Boolean).join('\n') : row.subtitle}
                titleLines={2}
                subtitleLines={0}
                rightElement={chosen}
                expanded={isOpen}
                onPress={onToggle}
            />
            {isOpen ? (
                <AnimatedCollapsible>
                    <View role="radiogroup" aria-label={row.title} style={styles.choices}>
                        {children}
                    </View>
                </AnimatedCollapsible>
            ) : null}
        </>
    );
}

const styles = StyleSheet.create(({ colors }) => ({
    chosen: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 8 },
    // Words that do not fit beside the sample stand below it.
    words: {
        flexShrink: 1,
        flexDirection: 'row',
        flexWrap: 'wrap',
        alignItems: 'center',
        justifyContent: 'flex-end',
        columnGap: 8,
    },
    value: { flexShrink: 1, fontSize: 15, textAlign: 'right', color: colors.textSecondary },
    arrow: { color: colors.groupped.chevron },
    choices: { paddingVertical: 4, backgroundColor: colors.surfaceHigh },
}));
