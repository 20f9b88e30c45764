/*
 * Offers two ways to connect a terminal: scanning a QR code or entering its link by hand. Both go
 * through the same useConnectTerminal instance, so they share its success handler.
 */
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { TERMINAL_PAIRING_URL_PREFIX } from '@/constants/pairingLinks';
import { useConnectTerminal } from '@/hooks/account/useConnectTerminal';
import { useWhenShown } from '@/hooks/navigation/useWhenShown';
import { askForLink } from '@/modal/askForLink';
import { Modal } from '@/modal/Modal';
import { t } from '@/text/t';
import { RowIcon } from '../RowIcon';

export function PairingGroup() {
    const whenShown = useWhenShown();
    // A dialog says that it worked, because the list that shows the new computer is on another screen.
    const tellConnected = () =>
        Modal.alert(t('common.success'), t('modals.terminalConnectedSuccessfully'), [
            { text: t('common.ok'), style: 'cancel' },
        ]);
    const { connectTerminal, connectWithUrl, isLoading } = useConnectTerminal({
        // The message waits for whenShown to resolve before it opens. `void` marks that nobody
        // waits for this chain.
        onSuccess: () => void whenShown().then(tellConnected),
    });
    // Used twice: by the second row, and as the action of the manual entry button that is handed
    // to connectTerminal.
    const enterLink = async () => {
        const link = await askForLink(
            t('modals.authenticateTerminal'),
            t('modals.pasteUrlFromTerminal'),
            t('common.authenticate'),
            `${TERMINAL_PAIRING_URL_PREFIX}...`,
        );
        // Without a link, an empty one included, nothing is sent and the dialog simply ends.
        if (link) await connectWithUrl(link);
    };
    return (
        <ItemGroup>
            <Item
                title={t(isLoading ? 'terminal.connecting' : 'settings.scanQrCodeToAuthenticate')}
                icon={<RowIcon name="qr-code-outline" />}
                loading={isLoading}
                showChevron={false}
                onPress={() => connectTerminal({ text: t('connect.enterUrlManually'), onPress: enterLink })}
            />
            <Item
                title={t('connect.enterUrlManually')}
                icon={<RowIcon name="link-outline" />}
                showChevron={false}
                onPress={enterLink}
            />
        </ItemGroup>
    );
}
