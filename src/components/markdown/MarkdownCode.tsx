import { useState } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { HorizontalScrollView } from '@/components/kit/HorizontalScrollView';
import { SimpleSyntaxHighlighter } from '@/components/kit/SimpleSyntaxHighlighter';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { Modal } from '@/modal/Modal';
import { clipboard } from '@/platform/clipboard';
import { t } from '@/text/t';

async function copy(code: string): Promise<void> {
    const buttons = [{ text: t('common.ok'), style: 'cancel' as const }];
    try {
        await clipboard.writeText(code);
        Modal.alert(t('common.success'), t('markdown.codeCopied'), buttons);
    } catch (error) {
        console.error('Failed to copy code:', error);
        Modal.alert(t('common.error'), t('markdown.copyFailed'), buttons);
    }
}

export function MarkdownCode(props: { code: string; language: string | null; selectable: boolean }) {
    const { code, language, selectable } = props;
    // Only a mouse hovers, and only a keyboard moves the focus: on a touch screen the button stays away.
    const [isHovered, setHovered] = useState(false);
    const [isFocused, setFocused] = useState(false);
    return (
        <View
            style={styles.box}
            onPointerEnter={({ nativeEvent }) => setHovered(nativeEvent.pointerType === 'mouse')}
            onPointerLeave={() => setHovered(false)}
        >
            {language ? (
                <Text selectable={selectable} style={styles.language}>
                    {language}
                </Text>
            ) : null}
            <HorizontalScrollView contentContainerStyle={styles.content}>
                <SimpleSyntaxHighlighter code={code} language={language} selectable={selectable} />
            </HorizontalScrollView>
            <View style={[styles.copyPlace, !isHovered && !isFocused && styles.hidden]}>
                <Pressable
                    role="button"
                    style={styles.copy}
                    onFocus={() => setFocused(true)}
                    onBlur={() => setFocused(false)}
                    onPress={() => void copy(code)}
                >
                    <Text style={styles.copyLabel}>{t('common.copy')}</Text>
                </Pressable>
            </View>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    box: { width: '100%', marginVertical: 8, borderRadius: 8, backgroundColor: theme.colors.surfaceHighest },
    language: {
        ...Typography.mono(),
        marginTop: 8,
        paddingHorizontal: 16,
        fontSize: 12,
        color: theme.colors.textSecondary,
    },
    content: { padding: 16 },
    copyPlace: { position: 'absolute', top: 8, right: 8 },
    hidden: { opacity: 0, pointerEvents: 'none' },
    copy: {
        paddingHorizontal: 8,
        paddingVertical: 4,
        borderWidth: 1,
        borderRadius: 4,
        borderColor: theme.colors.divider,
        backgroundColor: theme.colors.surfaceHighest,
    },
    copyLabel: { ...Typography.default(), fontSize: 12, lineHeight: 16, color: theme.colors.text },
}));
