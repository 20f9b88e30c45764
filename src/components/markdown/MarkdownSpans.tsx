import { Text } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';
import { drawTabs } from '@/platform/screen/drawnTabs';
import { externalLink } from '@/platform/system/externalUrl';
import { useHoldInside } from './holdAround';
import type { MarkdownSpan } from './markdownTypes';
import { isHttpMarkdownLink } from './webLinks';

/**
 * The pieces of a line, inside the text around it, so that they flow as one. Only web links can be
 * followed: a path in the agent's working folder means nothing here and shows as its label.
 */
export function MarkdownSpans({ spans, selectable }: { spans: MarkdownSpan[]; selectable: boolean }) {
    const hold = useHoldInside(selectable);
    return spans.map(({ styles: names, text, url }, index) => {
        const isLink = url !== null && isHttpMarkdownLink(url);
        if (!isLink && names.length === 0) return text;
        return (
            <Text
                // biome-ignore lint/suspicious/noArrayIndexKey: spans have no identity beside their place
                key={index}
                selectable={selectable}
                style={[isLink && styles.link, ...names.map((name) => styles[name])]}
                {...(isLink ? externalLink(url.trim()) : {})}
                {...(isLink && hold)}
            >
                {names.includes('code') ? drawTabs(text) : text}
            </Text>
        );
    });
}

const styles = StyleSheet.create((theme) => ({
    bold: { ...Typography.default('semiBold'), fontWeight: '700' },
    italic: Typography.default('italic'),
    code: { ...Typography.mono(), fontSize: 16, lineHeight: 24, color: theme.colors.text },
    link: { ...Typography.default(), fontWeight: '400', color: theme.colors.text, textDecorationLine: 'underline' },
}));
