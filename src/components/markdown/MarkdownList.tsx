import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { InPortions } from '@/components/kit/InPortions';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { MarkdownSpans } from './MarkdownSpans';
import type { MarkdownListItem, MarkdownNumberedItem } from './markdownTypes';
import { isFromRight } from './textDirection';

const BULLETS = ['•', '◦', '▪'];
/** With a deeper indent a phone would have no room left for the text. */
const DEEPEST = 8;

/** A list with bullets, or with the numbers that its items bring. */
export function MarkdownList({
    items,
    selectable,
}: {
    items: (MarkdownListItem | MarkdownNumberedItem)[];
    selectable: boolean;
}) {
    const renderItem = (index: number) => {
        const item = items[index]!;
        const depth = Math.min(DEEPEST, item.depth);
        const marker = 'number' in item ? `${item.number}.` : BULLETS[Math.min(depth, BULLETS.length - 1)];
        return (
            <View
                key={index}
                style={[styles.item, styles.indented(depth), isFromRight(item.spans) && styles.fromRight]}
            >
                <Text style={[styles.text, styles.marker]}>{marker}</Text>
                <Text selectable={selectable} style={[styles.text, styles.content]}>
                    <MarkdownSpans spans={item.spans} selectable={selectable} />
                </Text>
            </View>
        );
    };
    return (
        <View style={styles.list}>
            <InPortions count={items.length} renderRow={renderItem} />
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    list: { marginBottom: 8, gap: 6 },
    item: { flexDirection: 'row', alignItems: 'flex-start', gap: 8 },
    indented: (depth: number) => ({ marginStart: depth * 16 }),
    fromRight: { direction: 'rtl' },
    text: { ...Typography.default(), fontSize: 16, lineHeight: 25, color: theme.colors.text },
    // It cannot be marked, so a browser would begin no marking on it. Now the mouse begins on the item instead.
    marker: { marginTop: 1, _web: { pointerEvents: 'none' } },
    // `minWidth`: otherwise a browser makes the text at least as wide as its longest word.
    content: { flex: 1, minWidth: 0 },
}));
