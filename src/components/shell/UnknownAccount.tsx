import { useEffect, useEffectEvent } from 'react';
import { useStartOver } from '@/components/onboarding/useAskBeforeLogout';
import { Modal } from '@/modal/Modal';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { t } from '@/text/t';

/** Draws nothing. When the relay does not know the account any more, it says so in a dialog, and offers to log out. */
export function UnknownAccount() {
    const isUnknown = useStorage((state) => state.isAccountUnknown);
    const [, startOver] = useStartOver();
    const tell = useEffectEvent(() =>
        Modal.alert(t('common.error'), t('modals.accountUnknown'), [
            { text: t('common.cancel'), style: 'cancel' },
            { text: t('common.logout'), onPress: () => void startOver() },
        ]),
    );
    useEffect(() => {
        if (isUnknown) tell();
    }, [isUnknown]);
    return null;
}
