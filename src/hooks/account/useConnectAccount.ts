/*
 * Fits the shared link approval to pairing another phone: a scanned or passed-in link goes through
 * the same prefix check, approval and dialogs.
 */
import { approveDevice } from '@/auth/authAccountApprove';
import { ACCOUNT_PAIRING_URL_PREFIX } from '@/constants/pairingLinks';
import { Modal } from '@/modal/Modal';
import { t } from '@/text/t';
import { useLinkApproval } from './useLinkApproval';

interface Options {
    /** Called when the person has closed the message that it worked. */
    onSuccess?: () => void;
    /**
     * Not called for a link with the wrong prefix or a scan that yields no link, only when
     * decoding or approving fails.
     */
    onError?: (error: unknown) => void;
}

/** Signs another phone in to this account. */
export function useConnectAccount({ onSuccess, onError }: Options = {}) {
    const { scan, processAuthUrl, isLoading } = useLinkApproval({
        prefix: ACCOUNT_PAIRING_URL_PREFIX,
        deniedMessage: t('modals.cameraPermissionsRequiredToScanQr'),
        approve: approveDevice,
        explain: () => t('modals.failedToLinkDevice'),
        // The result of this call is not awaited, so `processAuthUrl` resolves to true and
        // `isLoading` ends even while the message is open.
        onSuccess: () =>
            Modal.alert(t('common.success'), t('modals.deviceLinkedSuccessfully'), [
                { text: t('common.ok'), onPress: onSuccess },
            ]),
        onError,
    });
    return { connectAccount: scan, processAuthUrl, connectWithUrl: processAuthUrl, isLoading };
}
