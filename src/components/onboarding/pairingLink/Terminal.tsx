/*
 * Asks the user to accept or reject a computer, given the public key from its link. Without a key
 * it shows a notice and no buttons. With one, accepting turns the key back into a pairing link and
 * hands it to the connection hook, and success leaves the screen. Rejecting leaves at once and
 * sends nothing.
 */
import { useRouter } from 'expo-router';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { useDecision } from '@/components/kit/decision/useDecision';
import { Icon } from '@/components/kit/Icon';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { Text } from '@/components/kit/Text';
import { TERMINAL_PAIRING_URL_PREFIX } from '@/constants/pairingLinks';
import { useConnectTerminal } from '@/hooks/account/useConnectTerminal';
import { leaveScreen } from '@/hooks/navigation/leaveScreen';
import { useWhenShown } from '@/hooks/navigation/useWhenShown';
import { t } from '@/text/t';
import { TerminalNotice } from './TerminalNotice';

/**
 * Shortens the key for display alone; the connection uses the whole key. A key of 40 letters shows
 * its first 12 and three dots.
 */
const SHOWN_KEY_LETTERS = 12;

/** Asks before a computer whose link was opened outside the app is let into the account. */
export function Terminal({ publicKey }: { publicKey: string | undefined }) {
    // An undefined key and an empty one both count as an invalid link. The choice is made here,
    // outside Request, so that the hooks in there always get a key and never run conditionally.
    return <ItemList>{publicKey ? <Request publicKey={publicKey} /> : <InvalidLink />}</ItemList>;
}

function InvalidLink() {
    return (
        <ItemGroup>
            <TerminalNotice
                isFailure
                icon="warning-outline"
                title={t('terminal.invalidConnectionLink')}
                text={t('terminal.invalidConnectionLinkDescription')}
            />
        </ItemGroup>
    );
}

function Request({ publicKey }: { publicKey: string }) {
    const router = useRouter();
    const leave = () => leaveScreen(router);
    const whenShown = useWhenShown();
    // Success does not leave right away: the screen is left once the promise of whenShown
    // resolves. Calling leave directly would drop that wait.
    const { connectWithUrl, isLoading } = useConnectTerminal({ onSuccess: () => void whenShown().then(leave) });
    // Accepting is held back in two ways: the button is disabled while isNew is true, and its
    // press passes through whenMeant. Rejecting needs neither, because it only leaves the screen.
    const { isNew, whenMeant } = useDecision(publicKey);
    // The hook expects a full link, so the prefix is put back before the key. From there the
    // request takes the same path as a link that was pasted by hand.
    const accept = () => void connectWithUrl(TERMINAL_PAIRING_URL_PREFIX + publicKey);
    // While connecting, both buttons are disabled, so the request can be neither sent twice nor
    // rejected halfway. The caution stands directly above the accept button, to be read before the
    // press.
    return (
        <>
            <ItemGroup>
                <TerminalNotice
                    icon="terminal-outline"
                    title={t('terminal.connectTerminal')}
                    text={t('terminal.terminalRequestDescription')}
                />
            </ItemGroup>
            <ItemGroup>
                <View style={styles.buttons}>
                    <Text style={styles.caution}>{t('terminal.acceptOnlyYourOwn')}</Text>
                    <RoundButton
                        title={t(isLoading ? 'terminal.connecting' : 'terminal.acceptConnection')}
                        loading={isLoading}
                        disabled={isLoading || isNew}
                        onPress={whenMeant(accept)}
                    />
                    <RoundButton display="inverted" title={t('terminal.reject')} disabled={isLoading} onPress={leave} />
                </View>
            </ItemGroup>
            <ItemGroup title={t('terminal.connectionDetails')}>
                <Item
                    title={t('terminal.publicKey')}
                    detail={`${publicKey.slice(0, SHOWN_KEY_LETTERS)}...`}
                    icon={<Icon name="key-outline" size={24} />}
                    showChevron={false}
                />
                <Item
                    title={t('terminal.encryption')}
                    detail={t('terminal.endToEndEncrypted')}
                    detailLines={2}
                    icon={<Icon name="lock-closed-outline" size={24} />}
                    showChevron={false}
                />
            </ItemGroup>
            <ItemGroup title={t('terminal.security')} footer={t('terminal.securityFooterDevice')}>
                <Item
                    title={t('terminal.clientSideProcessing')}
                    subtitle={t('terminal.linkProcessedOnDevice')}
                    icon={<Icon name="shield-checkmark-outline" size={24} />}
                    showChevron={false}
                />
            </ItemGroup>
        </>
    );
}

/**
 * The gap of 4 and the caution's own margin of 8 add up, which leaves 12 between the caution and
 * the first button.
 */
const styles = StyleSheet.create((theme) => ({
    buttons: { gap: 4, padding: 16 },
    caution: { marginBottom: 8, fontSize: 15, lineHeight: 21, textAlign: 'center', color: theme.colors.text },
}));
