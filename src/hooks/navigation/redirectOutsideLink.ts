import { ACCOUNT_PAIRING_URL_PREFIX } from '@/constants/pairingLinks';
import { Modal } from '@/modal/Modal';
import { t } from '@/text/t';
import { breaksAddress } from '@/utils/addresses/breaksAddress';

/**
 * The address in the app for a link that was opened outside it. The pairing code of another phone, read by the system's
 * camera, only leads home: another phone is let into the account only where the person scans its code on purpose.
 */
export function redirectOutsideLink(link: string): string {
    if (breaksAddress(link.split('?', 1)[0]!)) return '/';
    if (!link.startsWith(ACCOUNT_PAIRING_URL_PREFIX)) return withoutAutoSubmit(link);
    const hint = `${t('settingsAccount.linkNewDeviceSubtitle')}:\n${t('onboarding.restoreScanPath')}`;
    Modal.alert(t('settingsAccount.linkNewDevice'), hint);
    return '/';
}

/**
 * Any web page can contain a link, and must not be able to start a session by it. Each parameter's name is decoded
 * first, because it can be written in several ways.
 */
function withoutAutoSubmit(link: string): string {
    const [path = '', ...queries] = link.split('?');
    const parameters = queries.join('?').split('&');
    const kept = parameters.filter((parameter) => !new URLSearchParams(parameter).has('autoSubmit'));
    return kept.length === parameters.length ? link : [path, kept.join('&')].filter(Boolean).join('?');
}
