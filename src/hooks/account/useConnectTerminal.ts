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
    /** The computer is in the list now. */
    onSuccess?: () => void;
    onError?: (error: unknown) => void;
}

/** Somebody had answered the computer, and it did not come into this account. */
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
 * Pairs a computer. To be let in says little: nobody may be waiting behind an old code any more. So it has worked once the
 * computer has registered, and is busy until then.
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
