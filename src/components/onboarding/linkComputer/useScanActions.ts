/*
 * Builds the scan and paste actions on one shared connection hook, so either way reports success
 * through the same callback and sets the same loading flag.
 */
import { useConnectTerminal } from '@/hooks/account/useConnectTerminal';
import { askForLink } from '@/modal/askForLink';
import { trackConnectAttempt } from '@/sync/track';
import { t } from '@/text/t';

/** The two ways to a computer's pairing link: the camera, and the clipboard. */
export function useScanActions(onSuccess: () => void) {
    const { connectTerminal, connectWithUrl, isLoading } = useConnectTerminal({ onSuccess });
    const scan = () => {
        trackConnectAttempt();
        // The scanner also gets pasting as its alternative. pasteLink is declared below, which
        // works because it is read only when scan is called.
        return connectTerminal({ text: t('onboarding.pasteLink'), onPress: pasteLink });
    };
    const pasteLink = async () => {
        const link = await askForLink(
            t('onboarding.pasteLinkTitle'),
            t('onboarding.pasteLinkMessage'),
            t('onboarding.pasteLinkConfirm'),
        );
        // Without a link there is no attempt to count or to make.
        if (!link) return;
        trackConnectAttempt();
        await connectWithUrl(link);
    };
    return { scan, pasteLink, isLoading };
}
