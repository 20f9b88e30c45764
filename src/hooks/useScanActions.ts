/*
 * Gives a view two ways to connect a computer. Both end in the same `useConnectTerminal` call, so
 * they share one `onSuccess` and one `isLoading`.
 */
import { Modal } from '@/modal/Modal';
import { trackConnectAttempt } from '@/sync/track';
import { t } from '@/text/t';
import { useConnectTerminal } from './useConnectTerminal';

/** The two ways to a computer's pairing link: the camera, and the clipboard. */
export function useScanActions(onSuccess: () => void) {
    const { connectTerminal, connectWithUrl, isLoading } = useConnectTerminal({ onSuccess });
    const scan = () => {
        trackConnectAttempt();
        return connectTerminal();
    };
    const pasteLink = async () => {
        const pasted = await Modal.prompt(t('onboarding.pasteLinkTitle'), t('onboarding.pasteLinkMessage'), {
            placeholder: t('onboarding.pasteLinkPlaceholder'),
            cancelText: t('common.cancel'),
            confirmText: t('onboarding.pasteLinkConfirm'),
        });
        const link = pasted?.trim();
        // No answer, or one of nothing but spaces, ends here, before it is counted as an attempt
        // to connect.
        if (!link) return;
        trackConnectAttempt();
        await connectWithUrl(link);
    };
    return { scan, pasteLink, isLoading };
}
