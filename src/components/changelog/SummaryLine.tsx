/*
 * Renders a summary as running text with links and small pictures inside the line. parseSummary
 * splits the string, and each part becomes something that a Text can hold: a bare string, a nested
 * Text or an inline View.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { externalLink } from '@/platform/system/externalUrl';
import { ChangelogPicture } from './ChangelogPicture';
import { parseSummary, type SummaryPart } from './parseSummary';

export function SummaryLine({ summary }: { summary: string }) {
    return (
        <Text style={styles.line}>
            {parseSummary(summary).map((part, place) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a line stay in their places.
                <Part key={place} part={part} />
            ))}
        </Text>
    );
}

/**
 * A kind added to SummaryPart needs its own case here, or its parts would show nothing.
 */
function Part({ part }: { part: SummaryPart }) {
    switch (part.kind) {
        case 'text':
            return part.text;
        case 'link':
            return (
                <Text style={styles.link} {...externalLink(part.url)}>
                    {part.label}
                </Text>
            );
        case 'image':
            return (
                <View style={styles.picture}>
                    <ChangelogPicture path={part.path} size={20} />
                </View>
            );
    }
}

/**
 * The shift of 3 lowers a picture towards the baseline without changing the layout of the line.
 */
const styles = StyleSheet.create((theme) => ({
    line: { fontSize: 16, lineHeight: 23, color: theme.colors.text },
    link: { textDecorationLine: 'underline' },
    picture: { transform: [{ translateY: 3 }] },
}));
