/*
 * Lays out the install step: a request to copy, a button to go on, and below them the lines to run
 * in a terminal. Copying changes only the label of its button for a while. The step itself changes
 * when the parent answers onContinue, so nothing here checks that anything was installed.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { COPIED_MS, useBriefly } from '@/hooks/useBriefly';
import { tellFailure } from '@/modal/tellFailure';
import { clipboard } from '@/platform/input/clipboard';
import { t } from '@/text/t';
import { PageBody, PageTitle } from '../pageText';
import { TerminalBlock } from './TerminalBlock';

export function InstallStep({ onContinue }: { onContinue: () => void }) {
    // The card and the clipboard use this one value, so what is copied is exactly what is shown.
    const request = t('onboarding.installPromptText');
    const [isCopied, tellCopied] = useBriefly(COPIED_MS);
    // The label turns to "copied" only after the write has succeeded. The failure handler is the
    // second argument of then, so it answers a failed write and not an error thrown by tellCopied.
    // The promise is dropped because both outcomes are handled here.
    const copy = () =>
        void clipboard.writeText(request).then(tellCopied, () => tellFailure(t('errors.operationFailed')));
    return (
        <>
            <PageTitle>{t('onboarding.installCardTitle')}</PageTitle>
            <PageBody>{t('onboarding.installCardBody')}</PageBody>
            <View style={styles.card}>
                <Text selectable style={styles.request}>
                    {request}
                </Text>
            </View>
            <View>
                <RoundButton title={t(isCopied ? 'common.copied' : 'common.copy')} onPress={copy} />
                <RoundButton display="inverted" title={t('common.continue')} onPress={onContinue} />
            </View>
            <PageBody>
                {t('onboarding.installBodyPrefix')}
                <Text style={styles.address}>{t('onboarding.installBodyLink')}</Text>
                {t('onboarding.installBodySuffix')}
            </PageBody>
            <TerminalBlock
                lines={[
                    { kind: 'comment', text: t('onboarding.terminalComment') },
                    { kind: 'command', text: t('onboarding.terminalInstall') },
                    { kind: 'command', text: t('onboarding.terminalRun') },
                ]}
            />
        </>
    );
}

/**
 * The address style sets just weight and colour: that text is nested in a PageBody and inherits
 * its size and line height.
 */
const styles = StyleSheet.create((theme) => ({
    card: {
        padding: 16,
        borderWidth: StyleSheet.hairlineWidth,
        borderRadius: 14,
        borderColor: theme.colors.divider,
        backgroundColor: theme.colors.surface,
    },
    request: { fontSize: 15, lineHeight: 22, color: theme.colors.text },
    address: { ...Typography.default('semiBold'), color: theme.colors.text },
}));
