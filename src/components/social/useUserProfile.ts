/*
 * Loads one user and offers two actions, `request` and `removal`, which replace the loaded user
 * with the relay's answer. Load and actions write to the same state, so whichever answers last
 * decides what the page shows. A removal may first ask the person to confirm.
 */
import { router } from 'expo-router';
import { useEffect, useState } from 'react';
import { useAuth } from '@/auth/AuthContext';
import { useJorviAction } from '@/hooks/useJorviAction';
import { Modal } from '@/modal/Modal';
import { getUserProfile, removeFriend } from '@/sync/relay/resources/apiFriends';
import { t } from '@/text/t';
import { summarizeError } from '@/utils/errors/errorSummary';
import { getDisplayName, type UserProfile } from '@/wire/users';
import { askFriendship } from './askFriendship';

/**
 * Another user, and what can be done about them. `user` is undefined while it is loading, and null if it could not be
 * loaded.
 */
export function useUserProfile(id: string) {
    const { credentials } = useAuth();
    const [user, setUser] = useState<UserProfile | null>();
    useEffect(() => {
        // Without credentials or an id nothing is loaded, and `user` stays undefined.
        if (!credentials || !id) return;
        // Turns false when the id or the credentials change or the screen closes. A late answer
        // then cannot replace a newer user, and the button of an alert that is still open no
        // longer leaves the page.
        let isCurrent = true;
        getUserProfile(credentials, id, { impatient: true }).then(
            (found) => isCurrent && setUser(found),
            (error: unknown) => {
                console.error('Failed to load user profile:', summarizeError(error));
                if (!isCurrent) return;
                setUser(null);
                const leave = { text: t('common.ok'), onPress: () => isCurrent && router.back() };
                Modal.alert(t('errors.failedToLoadProfile'), '', [leave]);
            },
        );
        return () => {
            isCurrent = false;
            // Drops the previous user, so that it is neither shown nor acted on under the new id.
            setUser(undefined);
        };
    }, [credentials, id]);

    const request = useJorviAction(async () => {
        const answer = user && (await askFriendship(user.id));
        // Without an answer the shown user stays. Storing null would turn the page into the notice
        // for a missing user.
        if (answer) setUser(answer);
    });
    const removal = useJorviAction(async () => {
        // The question comes last, so nobody is asked to confirm a removal that cannot be sent.
        if (!credentials || !user || !(await confirmRemoval(user))) return;
        const answer = await removeFriend(credentials, user.id);
        if (answer) setUser(answer);
    });
    return { user, actions: { request, removal } };
}

/** Asks before a friend or one's own request is removed. Denying a request needs no question. */
async function confirmRemoval(user: UserProfile): Promise<boolean> {
    const name = getDisplayName(user);
    if (user.status === 'friend') {
        const options = { confirmText: t('friends.remove'), destructive: true };
        return Modal.confirm(t('friends.removeFriend'), t('friends.removeFriendConfirm', { name }), options);
    }
    if (user.status !== 'requested') return true;
    const options = { confirmText: t('common.yes') };
    return Modal.confirm(t('friends.cancelRequest'), t('friends.cancelRequestConfirm', { name }), options);
}
