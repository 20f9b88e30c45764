import { ACCOUNT_PAIRING_URL_PREFIX } from '@/constants/pairingLinks';
import { Modal } from '@/modal/Modal';
import { t } from '@/text/t';
import { breaksAddress } from '@/utils/addresses/breaksAddress';

/**
 * Where a link leads that was opened outside the app. Another phone's code, read by the system's camera, leads home: who
 * is let into the account is decided where the person scans it on purpose.
 */
export function redirectOutsideLink(link: string): string {
    if (breaksAddress(link.split('?', 1)[0]!)) return '/';
    if (!link.startsWith(ACCOUNT_PAIRING_URL_PREFIX)) return withoutAutoSubmit(link);
    const hint = `${t('settingsAccount.linkNewDeviceSubtitle')}:\n${t('onboarding.restoreScanPath')}`;
    Modal.alert(t('settingsAccount.linkNewDevice'), hint);
    return '/';
}

/** Any page may hold a link, and none may have a session started. The name can be written in several ways. */
function withoutAutoSubmit(link: string): string {
    const [path = '', ...queries] = link.split('?');
    const parameters = queries.join('?').split('&');
    const kept = parameters.filter((parameter) => !new URLSearchParams(parameter).has('autoSubmit'));
    return kept.length === parameters.length ? link : [path, kept.join('&')].filter(Boolean).join('?');
}
