import { useRouter } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';
import { useAuth } from '@/auth/AuthContext';
import { navigateToSession } from '@/hooks/navigation/useNavigateToSession';
import { Modal } from '@/modal/Modal';
import { notificationTaps } from '@/platform/notifications/notifications';
import { followNotificationTaps } from './followNotificationTaps';

/** Draws nothing: it opens the sessions that tapped notifications are about. */
export function NotificationTaps() {
    const router = useRouter();
    const { isAuthenticated } = useAuth();
    const open = useEffectEvent((sessionId: string) => {
        // A notification of an account that has left this device only opens the app.
        if (!isAuthenticated) return;
        // Open dialogs go, because over this session they would seem to be about it.
        Modal.hideAll();
        navigateToSession(router, sessionId);
    });
    useEffect(() => followNotificationTaps(notificationTaps, (sessionId) => open(sessionId)), []);
    return null;
}
