import { Modal } from '@/modal/Modal';
import type { AlertButton } from '@/modal/modalTypes';
import { openAppSettings } from '@/platform/system/systemSettings';
import { t } from '@/text/t';
import { launchBarcodeScanner } from '@/utils/input/barcodeScanner';
import { useCheckScannerPermissions } from './useCheckScannerPermissions';

interface Request {
    /** Which codes are meant for the caller. */
    filter: (text: string) => boolean;
    /** Says what the camera is needed for. Shown if the app may not use it. */
    deniedMessage: string;
    /** What the person can do where no code can be read. */
    otherWay?: AlertButton;
}

/** Reads one QR code with the camera. Null when the person cancels or does not allow the camera. */
export function useScanQrCode(): (request: Request) => Promise<string | null> {
    const checkPermissions = useCheckScannerPermissions();
    return async ({ filter, deniedMessage, otherWay }) => {
        const permission = await checkPermissions();
        if (permission === 'granted') return (await launchBarcodeScanner({ filter }))?.data ?? null;
        if (permission === 'denied') {
            Modal.alert(t('common.error'), deniedMessage, [
                { text: t('common.cancel'), style: 'cancel' },
                { text: t('modals.openSettingsToEnableCamera'), onPress: openAppSettings },
            ]);
        }
        if (permission === 'useless') {
            const buttons: AlertButton[] = [{ text: t('common.cancel'), style: 'cancel' }];
            Modal.alert(t('modals.browserReadsNoCodes'), undefined, otherWay && [...buttons, otherWay]);
        }
        return null;
    };
}
