/*
 * Draws a code block as a box: a head with the language and a copy button, and below it the
 * highlighted code, which scrolls sideways so that long lines need not wrap. The button copies the
 * code as it came in the props, whatever is selected, and an alert tells the outcome.
 */
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { HorizontalScrollView } from '@/components/kit/HorizontalScrollView';
import { SimpleSyntaxHighlighter } from '@/components/kit/SimpleSyntaxHighlighter';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { Modal } from '@/modal/Modal';
import { clipboard } from '@/platform/input/clipboard';
import { t } from '@/text/t';

/**
 * Catches a failed write itself, so the button can start it with void without leaving a rejected
 * promise behind.
 */
async function copy(code: string): Promise<void> {
    // In a separate array TypeScript would widen the style to string; `as const` keeps it as the
    // literal.
    const buttons = [{ text: t('common.ok'), style: 'cancel' as const }];
    try {
        await clipboard.writeText(code);
        Modal.alert(t('common.success'), t('markdown.codeCopied'), buttons);
    } catch (error) {
        // The cause goes to the console only, as the alert shows a general text.
        console.error('Failed to copy code:', error);
        Modal.alert(t('common.error'), t('markdown.copyFailed'), buttons);
    }
}

export function MarkdownCode(props: { code: string; language: string | null; selectable: boolean }) {
    const { code, language, selectable } = props;
    // Without a language the first Text is empty, but its flex 1 still fills the row and keeps the
    // button at the right edge. A long name is cut to one line.
    return (
        <View style={styles.box}>
            <View style={styles.head}>
                <Text selectable={selectable} numberOfLines={1} style={styles.language}>
                    {language}
                </Text>
                <Pressable
                    role="button"
                    style={({ pressed }) => [styles.copy, pressed && styles.pressed]}
                    onPress={() => void copy(code)}
                >
                    <Text style={styles.copyLabel}>{t('common.copy')}</Text>
                </Pressable>
            </View>
            <HorizontalScrollView contentContainerStyle={styles.content}>
                <SimpleSyntaxHighlighter code={code} language={language} selectable={selectable} />
            </HorizontalScrollView>
        </View>
    );
}

/**
 * The frame around the copy label is 26 high: 16 for the line, 8 for padding and 2 for borders.
 * The Pressable around it is at least 44 high, which gives a larger area to touch and sets the
 * height of the head.
 */
const styles = StyleSheet.create((theme) => ({
    box: { width: '100%', marginVertical: 8, borderRadius: 8, backgroundColor: theme.colors.surfaceHighest },
    head: { flexDirection: 'row', alignItems: 'center', paddingLeft: 16 },
    language: { ...Typography.mono(), flex: 1, fontSize: 12, color: theme.colors.textSecondary },
    content: { paddingHorizontal: 16, paddingBottom: 16 },
    copy: { minHeight: 44, justifyContent: 'center', paddingHorizontal: 8, borderRadius: 8 },
    pressed: { opacity: 0.6 },
    copyLabel: {
        ...Typography.default(),
        paddingHorizontal: 8,
        paddingVertical: 4,
        borderWidth: 1,
        borderRadius: 4,
        borderColor: theme.colors.divider,
        fontSize: 12,
        lineHeight: 16,
        color: theme.colors.text,
    },
}));
