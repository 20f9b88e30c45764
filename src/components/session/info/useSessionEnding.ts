import { router, useNavigation } from 'expo-router';
import { replaceToSession } from '@/hooks/navigation/useNavigateToSession';
import { deleteSession } from '@/hooks/session/deleteSession';
import { useJorviAction } from '@/hooks/useJorviAction';
import { getPendingChat } from '@/sync/newSession/pendingChats';
import type { Session } from '@/sync/records';
import { fieldsOf } from '@/utils/values/fields';
import { useWorktreeTabSuccessor } from '../tabs/useWorktreeTabs';

/** How to leave a session's page after the session was archived, and how to delete the session from there. */
export function useSessionEnding(session: Session) {
    const navigation = useNavigation();
    const successor = useWorktreeTabSuccessor(session.id);

    const leave = (next: string | null) => {
        // If the user has opened something else meanwhile, they stay there.
        if (!navigation.isFocused()) return;
        const beneath = navigation.getState()?.routes.at(-2);
        const shownId = beneath?.name === 'session/[id]' ? String(fieldsOf(beneath.params).id) : '';
        router.back();
        // If the page was opened from the home's menu, the screen below it is not the session's, and stays.
        if (session.id !== (getPendingChat(shownId)?.sessionId ?? shownId)) return;
        if (next) replaceToSession(router, next);
        else router.back();
    };
    const [isDeleting, remove] = useJorviAction(() => deleteSession(session, () => leave(null)));
    return { leaveArchived: () => leave(successor), isDeleting, remove };
}
