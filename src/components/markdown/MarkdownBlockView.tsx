/*
 * Turns one parsed markdown block into a view. Text and headers are drawn here, with their spans
 * inside one Text; the other kinds, apart from the rule, go to components of their own. Because
 * memo compares props by identity, a block must be replaced and not changed in place, or its view
 * stays as it was.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { MarkdownCode } from './MarkdownCode';
import { MarkdownImage } from './MarkdownImage';
import { MarkdownList } from './MarkdownList';
import { MarkdownOptions, type OptionPress } from './MarkdownOptions';
import { MarkdownSpans } from './MarkdownSpans';
import { MarkdownTable } from './MarkdownTable';
import type { MarkdownBlock } from './markdownTypes';
import { isFromRight } from './textDirection';

interface Props {
    block: MarkdownBlock;
    selectable: boolean;
    /**
     * A new function on each rendering of the parent would make every block render again, so the
     * caller should pass a stable one.
     */
    onOptionPress?: OptionPress;
}

/** Renders again only when it gets another block object. While an answer grows, only the blocks at its end are new. */
export const MarkdownBlockView = memo(({ block, selectable, onOptionPress }: Props) => {
    // The type decides which fields a block has. There is no default, so a new kind of block needs
    // a case here, or the function returns undefined for it.
    switch (block.type) {
        case 'text':
            // The direction is chosen for the whole block from its spans, so paragraphs of one
            // answer can run in different directions.
            return (
                <Text
                    selectable={selectable}
                    style={[styles.paragraph, isFromRight(block.content) && styles.fromRight]}
                >
                    <MarkdownSpans spans={block.content} selectable={selectable} />
                </Text>
            );
        case 'header':
            // Later styles win. A header of level 2 keeps the line height of 24 from the shared
            // style, but takes its size of 20 and its weight from heading2.
            return (
                <Text
                    role="heading"
                    aria-level={block.level}
                    selectable={selectable}
                    style={[
                        styles.heading,
                        styles[`heading${block.level}`],
                        isFromRight(block.content) && styles.fromRight,
                    ]}
                >
                    <MarkdownSpans spans={block.content} selectable={selectable} />
                </Text>
            );
        case 'horizontal-rule':
            return <View style={styles.rule} />;
        case 'list':
        // Both kinds share a view that is not told which one it draws, so whatever sets them apart
        // must be in the items.
        case 'numbered-list':
            return <MarkdownList items={block.items} selectable={selectable} />;
        case 'code-block':
            return <MarkdownCode code={block.content} language={block.language} selectable={selectable} />;
        case 'options':
            return <MarkdownOptions items={block.items} selectable={selectable} onOptionPress={onOptionPress} />;
        case 'table':
            return <MarkdownTable headers={block.headers} rows={block.rows} selectable={selectable} />;
        case 'image':
            return <MarkdownImage url={block.url} alt={block.alt} />;
    }
});

/**
 * The names heading1 to heading6 are put together from the level while rendering, so a search for
 * them finds no use; renaming one would leave its level with the shared style only.
 */
const styles = StyleSheet.create((theme) => ({
    paragraph: {
        ...Typography.default(),
        marginTop: 8,
        marginBottom: 10,
        fontSize: 16,
        fontWeight: '400',
        lineHeight: 25,
        color: theme.colors.text,
    },
    heading: { ...Typography.default('semiBold'), fontSize: 16, lineHeight: 24, color: theme.colors.text },
    heading1: { fontWeight: '900', marginTop: 16, marginBottom: 8 },
    heading2: { fontWeight: '600', fontSize: 20, marginTop: 16, marginBottom: 8 },
    heading3: { fontWeight: '600', lineHeight: 28, marginTop: 16, marginBottom: 8 },
    heading4: { fontWeight: '600', marginTop: 8, marginBottom: 8 },
    heading5: { fontWeight: '600' },
    heading6: { fontWeight: '600' },
    fromRight: { direction: 'rtl' },
    rule: { height: 1, marginVertical: 8, backgroundColor: theme.colors.divider },
}));
