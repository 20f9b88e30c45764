import { approveTerminal } from '@/auth/authApprove';
import { TERMINAL_PAIRING_URL_PREFIX } from '@/constants/pairingLinks';
import { hapticsSuccess } from '@/platform/input/haptics';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { useLinkApproval } from './useLinkApproval';

interface Options {
    onSuccess?: () => void;
    onError?: (error: unknown) => void;
}

/** Pairs a computer. That it worked shows in the list of computers, as soon as the new one has registered. */
export function useConnectTerminal({ onSuccess, onError }: Options = {}) {
    const { scan, processAuthUrl, isLoading } = useLinkApproval({
        prefix: TERMINAL_PAIRING_URL_PREFIX,
        deniedMessage: t('modals.cameraPermissionsRequiredToConnectTerminal'),
        approve: (credentials, publicKey) => approveTerminal(credentials, sync.encryption.contentDataKey, publicKey),
        explain: (error) =>
            error instanceof Error && error.name === 'AuthRequestNotFoundError'
                ? t('modals.pairingRequestExpired')
                : t('modals.failedToConnectTerminal'),
        onSuccess: () => {
            hapticsSuccess();
            sync.refetchMachinesAfterPairing();
            onSuccess?.();
        },
        onError,
    });
    return { connectTerminal: scan, processAuthUrl, connectWithUrl: processAuthUrl, isLoading };
}
