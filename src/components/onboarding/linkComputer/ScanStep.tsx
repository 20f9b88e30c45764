/*
 * Shows the step at which a computer is paired, by scanning or by pasting a link. It holds no
 * state: the parent passes the pairing, both actions and the way back, and the buttons and the
 * success message follow from the pairing's flags.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { TextButton } from '@/components/kit/buttons/TextButton';
import { LiveRegion } from '@/components/kit/LiveRegion';
import { Text } from '@/components/kit/Text';
import { t } from '@/text/t';
import { PageBody, PageTitle } from '../pageText';

/** The state of a pairing, as the buttons show it. */
export interface Pairing {
    /**
     * Also true while isConnected is, so both pairing buttons stay disabled from the start of an
     * attempt until the wait for the computer ends.
     */
    isBusy: boolean;
    /** The computer has joined the account, and may appear at any moment. */
    isConnected: boolean;
    scan: () => void;
}

interface ScanStepProps {
    pairing: Pairing;
    pasteLink: () => void;
    onBack: () => void;
}

/**
 * The live region is mounted before there is a message, so that the success text appears inside an
 * existing region. During that time the scan button still reads "connecting", because isBusy holds
 * as well.
 */
export function ScanStep({ pairing: { isBusy, isConnected, scan }, pasteLink, onBack }: ScanStepProps) {
    return (
        <>
            <PageTitle>{t('onboarding.scanStep')}</PageTitle>
            <PageBody>{t('onboarding.openBody')}</PageBody>
            <View>
                <RoundButton
                    title={t(isBusy ? 'onboarding.connecting' : 'onboarding.scanButton')}
                    disabled={isBusy}
                    onPress={scan}
                />
                <RoundButton
                    display="inverted"
                    title={t('onboarding.pasteLink')}
                    disabled={isBusy}
                    onPress={pasteLink}
                />
            </View>
            <LiveRegion>
                {isConnected ? <Text style={styles.connected}>{t('onboarding.connected')}</Text> : null}
            </LiveRegion>
            <TextButton title={t('common.back')} onPress={onBack} />
        </>
    );
}

const styles = StyleSheet.create((theme) => ({
    connected: { fontSize: 15, lineHeight: 22, textAlign: 'center', color: theme.colors.success },
}));
