import { Modal } from '@/modal/Modal';
import { listChatsBeside, pendingChats } from '@/sync/newSession/pendingChats';
import { isWorktreeClean, removeWorktree } from '@/sync/newSession/places/worktrees';
import { isAgentExpected } from '@/sync/ops/runningAgent';
import { isSessionOnline } from '@/sync/sessions/sessionState';
import { untilOnline } from '@/sync/storage/signOfLife';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { getWorktreeFolder, getWorktreeName, isSameWorktree, isWorktreePath } from '@/utils/paths/worktreePath';
import { catchUpAfterQuestion } from './catchUp';

/**
 * Called before a session is archived or deleted. Offers to delete its worktree, if nothing in there waits to be
 * committed and no other session runs there. Failures are ignored, since the session ends all the same. This only
 * throws if all this has taken long and nobody can tell whether the agent is at work again.
 */
export async function maybeCleanupWorktree(
    sessionId: string,
    path?: string,
    machineId?: string,
    isNeededAgain = () => false,
): Promise<void> {
    if (!path || !machineId || !isWorktreePath(path)) return;
    const folder = getWorktreeFolder(path);
    const isUnneeded = async () => !(await isSharedBy(sessionId, path)) && (await isWorktreeClean(machineId, folder));
    const startedAt = Date.now();
    // The phone may sleep while the computer looks at the worktree, as well as behind the question.
    if (!(await isUnneeded())) return catchUpAfterQuestion(sessionId, startedAt);
    const isAgreed = await Modal.confirm(
        t('sessionInfo.worktreeCleanupTitle'),
        // The user may be looking at another session by now, so the question names the worktree.
        `${getWorktreeName(path)}\n\n${t('sessionInfo.worktreeCleanupMessage')}`,
        {
            confirmText: t('sessionInfo.worktreeCleanupDelete'),
            cancelText: t('sessionInfo.worktreeCleanupKeep'),
            destructive: true,
        },
    );
    await catchUpAfterQuestion(sessionId, startedAt);
    if (isAgreed && (await isUnneeded()) && !isNeededAgain()) await removeWorktree(machineId, folder);
}

/**
 * Whether another session runs in the worktree, even if its agent is idle, or a new chat is starting there. An offline
 * session may just be starting, or its computer may just have woken up, so this waits for a sign of life. Worktrees of
 * the same name in two repositories count as one, so a folder may be kept without need.
 */
async function isSharedBy(sessionId: string, path: string): Promise<boolean> {
    const inWorktree = Object.values(storage.getState().sessions).filter(({ metadata }) =>
        isSameWorktree(path, metadata?.path ?? ''),
    );
    const chats = listChatsBeside(
        pendingChats.getState().chats,
        inWorktree.map(({ id }) => id),
    );
    if (chats.some((chat) => chat.sessionId === null)) return true;
    const others = inWorktree.filter(({ id }) => id !== sessionId);
    if (others.some(isSessionOnline)) return true;
    const away = others.filter(
        (session) => session.metadata?.lifecycleState !== 'archived' || isAgentExpected(session),
    );
    return (await Promise.all(away.map(({ id }) => untilOnline(id)))).includes(true);
}
