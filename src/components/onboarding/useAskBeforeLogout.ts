import { useRouter } from 'expo-router';
import { useAuth } from '@/auth/AuthContext';
import { useJorviAction } from '@/hooks/useJorviAction';
import { Modal } from '@/modal/Modal';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { t } from '@/text/t';

interface Question {
    title: string;
    /** The message when nothing can be lost. */
    body: string;
    confirmText: string;
}

/**
 * Looks at sessions and documents, not at computers: the last computer may have been removed, or the list of computers
 * may not have come yet.
 */
export function useIsAccountEmpty(): boolean {
    return useStorage(
        ({ isDataReady, sessions, artifacts }) =>
            isDataReady && Object.keys(sessions).length === 0 && Object.keys(artifacts).length === 0,
    );
}

/**
 * Asks before a logout. This device may hold the only copy of the secret key. So unless the account is empty, the
 * dialog also leads to the page with the key.
 */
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

/**
 * Lets somebody start over who has nothing in this account, or whom the relay does not know. The logout may take a
 * while.
 */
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
