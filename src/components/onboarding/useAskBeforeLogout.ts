import { useRouter } from 'expo-router';
import { useAuth } from '@/auth/AuthContext';
import { useJorviAction } from '@/hooks/useJorviAction';
import { Modal } from '@/modal/Modal';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { t } from '@/text/t';

interface Question {
    title: string;
    /** Said when nothing can be lost. */
    body: string;
    confirmText: string;
}

/** No computer does not mean no data: the last one may have been removed, or the list of computers has not come. */
export function useIsAccountEmpty(): boolean {
    return useStorage(
        ({ isDataReady, sessions, artifacts }) =>
            isDataReady && Object.keys(sessions).length === 0 && Object.keys(artifacts).length === 0,
    );
}

/** This device may hold the only copy of the secret key: where that guards anything, the way to it is offered too. */
export function useAskBeforeLogout(): (question: Question, leave: () => void) => Promise<void> {
    const { isAuthenticated } = useAuth();
    const router = useRouter();
    const isEmpty = useIsAccountEmpty();
    return async ({ title, body, confirmText }, leave) => {
        if (isAuthenticated && !isEmpty) {
            Modal.alert(title, t('settingsAccount.logoutConfirm'), [
                { text: t('common.cancel'), style: 'cancel' },
                { text: t('settings.account'), onPress: () => router.navigate('/settings/account') },
                { text: confirmText, style: 'destructive', onPress: leave },
            ]);
        } else if (await Modal.confirm(title, body, { confirmText, destructive: true })) {
            leave();
        }
    };
}

/** The way out for somebody who has nothing here, or whom the relay does not know. The logout may take its time. */
export function useStartOver(): [isLeaving: boolean, ask: () => Promise<void>] {
    const { logout } = useAuth();
    const [isLeaving, leave] = useJorviAction(logout);
    const askBeforeLogout = useAskBeforeLogout();
    const question = {
        title: t('onboarding.logoutConfirmTitle'),
        body: t('onboarding.logoutConfirmBody'),
        confirmText: t('common.logout'),
    };
    return [isLeaving, () => askBeforeLogout(question, leave)];
}
