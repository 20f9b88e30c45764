import { router, Stack } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { ScrollView } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { MobileGlassSurface } from '@/components/kit/glass/MobileGlassSurface';
import { HeaderButton } from '@/components/kit/header/HeaderButton';
import { PageNotice } from '@/components/kit/PageNotice';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { Modal } from '@/modal/Modal';
import { tellFailure } from '@/modal/tellFailure';
import { clipboard } from '@/platform/input/clipboard';
import { retrieveTempText } from '@/sync/storage/persistence';
import { t } from '@/text/t';

function tellAndLeave(message: string): void {
    Modal.alert(t('common.error'), message, [{ text: t('common.ok'), onPress: () => router.back() }]);
}

function copy(text: string): void {
    clipboard.writeText(text).then(
        () => Modal.alert(t('textSelection.textCopied')),
        () => tellFailure(t('textSelection.failedToCopy')),
    );
}

/**
 * Shows a text of which any part can be selected. The text was stored for this screen, and is deleted from the store
 * when it is read.
 */
export function TextSelection({ textId }: { textId: string | undefined }) {
    const [text, setText] = useState<string | null>(null);
    const readId = useRef<string>(undefined);
    useEffect(() => {
        if (!textId) return tellAndLeave(t('textSelection.noTextProvided'));
        // React may run an effect twice, and a second reading would find nothing.
        if (readId.current === textId) return;
        readId.current = textId;
        const stored = retrieveTempText(textId);
        if (!stored) tellAndLeave(t('textSelection.textNotFound'));
        setText(stored ?? '');
    }, [textId]);
    const headerRight = () => (
        <HeaderButton icon="copy-outline" label={t('common.copy')} disabled={!text} onPress={() => copy(text ?? '')} />
    );
    return (
        <>
            <Stack.Screen options={{ headerRight }} />
            {text === null ? (
                <PageNotice text={t('common.loading')} style={styles.loading} />
            ) : (
                <MobileGlassSurface style={styles.panel}>
                    <ScrollView tabIndex={0} contentContainerStyle={styles.content}>
                        {/*
                          A `Text` and not a text field: on Android a field that cannot be edited is disabled, and nothing in it
                          can be selected. Tabs stay as they are, however narrow they are drawn, because a copy of the text
                          should be as it was written.
                        */}
                        <Text selectable style={styles.text}>
                            {text}
                        </Text>
                    </ScrollView>
                </MobileGlassSurface>
            )}
        </>
    );
}

const styles = StyleSheet.create((theme, rt) => ({
    loading: { flexGrow: 0 },
    panel: {
        flex: 1,
        margin: 12,
        overflow: 'hidden',
        borderRadius: 20,
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.divider,
    },
    content: { padding: 16, paddingBottom: 16 + rt.insets.bottom },
    text: { ...Typography.mono(), minHeight: 200, fontSize: 14, lineHeight: 20, color: theme.colors.text },
}));
