import { AuthRequestNotFoundError, approveTerminal } from '@/auth/authApprove';
import { ACCOUNT_PAIRING_URL_PREFIX, TERMINAL_PAIRING_URL_PREFIX } from '@/constants/pairingLinks';
import { hapticsSuccess } from '@/platform/input/haptics';
import { watchForComputer } from '@/sync/machines/computerArrival';
import type { Credentials } from '@/sync/relay/credentials';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { redirectOutsideLink } from '../navigation/redirectOutsideLink';
import { useLinkApproval } from './useLinkApproval';

interface Options {
    /** Called when the computer has appeared in the list. */
    onSuccess?: () => void;
    onError?: (error: unknown) => void;
}

/** Somebody had answered the computer's request before, and the computer did not appear in this account. */
class PairingCodeUsedError extends Error {
    override readonly name = 'PairingCodeUsedError';
}

function explain(error: unknown): string {
    switch (error instanceof Error ? error.name : undefined) {
        case 'AuthRequestNotFoundError':
            return t('modals.pairingRequestExpired');
        case 'PairingCodeUsedError':
            return t('modals.pairingCodeUsed');
        default:
            return t('modals.failedToConnectTerminal');
    }
}

/**
 * Pairs a computer with this account. That the relay takes the answer does not prove much: behind an old code there may
 * be no computer waiting any more. So the hook is busy until the computer has registered, and only then reports
 * success.
 */
export function useConnectTerminal({ onSuccess, onError }: Options = {}) {
    const approve = async (credentials: Credentials, publicKey: Uint8Array) => {
        const arrivalBy = watchForComputer();
        const isAnsweredHere = await approveTerminal(credentials, sync.encryption.contentDataKey, publicKey);
        if (await arrivalBy(sync.refetchMachinesAfterPairing())) return;
        throw isAnsweredHere ? new AuthRequestNotFoundError() : new PairingCodeUsedError();
    };
    const { scan, processAuthUrl, isLoading } = useLinkApproval({
        prefix: TERMINAL_PAIRING_URL_PREFIX,
        mistaken: { prefix: ACCOUNT_PAIRING_URL_PREFIX, explain: redirectOutsideLink },
        deniedMessage: t('modals.cameraPermissionsRequiredToConnectTerminal'),
        approve,
        explain,
        onSuccess: () => {
            hapticsSuccess();
            onSuccess?.();
        },
        onError,
    });
    return { connectTerminal: scan, processAuthUrl, connectWithUrl: processAuthUrl, isLoading };
}
