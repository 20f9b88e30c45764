import { useEffect, useEffectEvent } from 'react';
import { useAuth } from '@/auth/AuthContext';
import { useAskBeforeLogout } from '@/components/onboarding/useAskBeforeLogout';
import { useJorviAction } from '@/hooks/useJorviAction';
import { Modal } from '@/modal/Modal';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { t } from '@/text/t';

/** Draws nothing: it says that the relay does not know the account any more, and offers the way out. */
export function UnknownAccount() {
    const isUnknown = useStorage((state) => state.isAccountUnknown);
    const { logout } = useAuth();
    const [, leave] = useJorviAction(logout);
    const askBeforeLogout = useAskBeforeLogout();
    const ask = () =>
        askBeforeLogout(
            {
                title: t('onboarding.logoutConfirmTitle'),
                body: t('onboarding.logoutConfirmBody'),
                confirmText: t('common.logout'),
            },
            leave,
        );
    const tell = useEffectEvent(() =>
        Modal.alert(t('common.error'), t('modals.accountUnknown'), [
            { text: t('common.cancel'), style: 'cancel' },
            { text: t('common.logout'), onPress: () => void ask() },
        ]),
    );
    useEffect(() => {
        if (isUnknown) tell();
    }, [isUnknown]);
    return null;
}
