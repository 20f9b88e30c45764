import { Text } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';
import { drawTabs } from '@/platform/screen/drawnTabs';
import { latinInsertion } from '@/platform/screen/latinInsertion';
import { externalLink } from '@/platform/system/externalUrl';
import { useHoldInside } from './holdAround';
import type { MarkdownSpan } from './markdownTypes';
import { isAlwaysFromLeft, isFromRight } from './textDirection';
import { isHttpMarkdownLink } from './webLinks';

/** Of several styles the last one chooses the typeface. */
const DRAWN_ORDER = ['italic', 'bold', 'code'] as const;

/**
 * The pieces of a line, inside the text around it, so that they flow as one. Only web links can be
 * followed: a path in the agent's working folder means nothing here and shows as its label.
 */
export function MarkdownSpans({ spans, selectable }: { spans: MarkdownSpan[]; selectable: boolean }) {
    const hold = useHoldInside(selectable);
    const fromRight = isFromRight(spans);
    return spans.map((span, index) => {
        const { styles: names, text, url } = span;
        const isLink = url !== null && isHttpMarkdownLink(url);
        if (!isLink && names.length === 0) return text;
        const isCode = names.includes('code');
        const isInserted = fromRight && isAlwaysFromLeft(span);
        const drawn = isCode ? drawTabs(text) : text;
        return (
            <Text
                // biome-ignore lint/suspicious/noArrayIndexKey: spans have no identity beside their place
                key={index}
                selectable={selectable}
                style={[
                    isLink && styles.link,
                    ...DRAWN_ORDER.map((name) => names.includes(name) && styles[name]),
                    isCode && names.includes('bold') && styles.boldCode,
                    isInserted && styles.inserted,
                ]}
                {...(isLink ? externalLink(url.trim()) : {})}
                {...(isLink && hold)}
            >
                {isInserted ? latinInsertion(drawn) : drawn}
            </Text>
        );
    });
}

const styles = StyleSheet.create((theme) => ({
    bold: { ...Typography.default('semiBold'), fontWeight: '700' },
    italic: Typography.default('italic'),
    code: { ...Typography.mono(), fontSize: 16, lineHeight: 24, color: theme.colors.text },
    boldCode: Typography.mono('semiBold'),
    inserted: { _web: { direction: 'ltr', unicodeBidi: 'isolate' } },
    link: { ...Typography.default(), fontWeight: '400', color: theme.colors.text, textDecorationLine: 'underline' },
}));
