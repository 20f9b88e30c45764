import { router, useNavigation, useRoute } from 'expo-router';
import { replaceToSession } from '@/hooks/navigation/useNavigateToSession';
import { deleteSession } from '@/hooks/session/deleteSession';
import { useJorviAction } from '@/hooks/useJorviAction';
import { getPendingChat } from '@/sync/newSession/pendingChats';
import type { Session } from '@/sync/records';
import { fieldsOf } from '@/utils/values/fields';
import { useWorktreeTabSuccessor } from '../tabs/useWorktreeTabs';

const SESSION_SCREEN = 'session/[id]';

/** Whether the route is the session's screen or its details page. */
function isOfSession({ name, params }: { name: string; params?: object }, sessionId: string): boolean {
    const id = String(fieldsOf(params).id);
    const isOwn = name === SESSION_SCREEN || name === `${SESSION_SCREEN}/info`;
    return isOwn && sessionId === (getPendingChat(id)?.sessionId ?? id);
}

/** How to leave a session's page after the session was archived, and how to delete the session from there. */
export function useSessionEnding(session: Session) {
    const navigation = useNavigation();
    const { key } = useRoute();
    const successor = useWorktreeTabSuccessor(session.id);

    const leave = (next: string | null) => {
        const screens = navigation.getState()?.routes ?? [];
        const own = screens.slice(screens.findLastIndex((screen) => !isOfSession(screen, session.id)) + 1);
        // If the user has opened something else meanwhile, they stay there. "Resume Session" opens only the session.
        if (!own.some((screen) => screen.key === key)) return;
        for (const _ of own.slice(1)) router.back();
        // If the page was opened from the home's menu, the screen below it is not the session's, and stays.
        if (next && own[0]?.name === SESSION_SCREEN) replaceToSession(router, next);
        else router.back();
    };
    const [isDeleting, remove] = useJorviAction(() => deleteSession(session, () => leave(null)));
    return { leaveArchived: () => leave(successor), isDeleting, remove };
}
