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
    const isClean = () => isWorktreeClean(machineId, folder);
    const startedAt = Date.now();
    // The wait for other agents comes last: a worktree with changes stays anyway.
    const isUnneeded = !isShared(sessionId, path) && (await isClean()) && !(await isSharedSoon(sessionId, path));
    // The phone may sleep while the computer looks at the worktree, as well as behind the question.
    if (!isUnneeded) return catchUpAfterQuestion(sessionId, startedAt);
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
    if (!isAgreed || isShared(sessionId, path) || (await isSharedSoon(sessionId, path))) return;
    // Last of all, since removing the worktree deletes whatever is in it by then.
    if ((await isClean()) && !isNeededAgain()) await removeWorktree(machineId, folder);
}

/** Worktrees of the same name in two repositories count as one, so a folder may be kept without need. */
const listSessionsIn = (path: string) =>
    Object.values(storage.getState().sessions).filter(({ metadata }) => isSameWorktree(path, metadata?.path ?? ''));

/** Whether another session runs in the worktree, even if its agent is idle, or a new chat is starting there. */
function isShared(sessionId: string, path: string): boolean {
    const inWorktree = listSessionsIn(path);
    const chats = listChatsBeside(
        pendingChats.getState().chats,
        inWorktree.map(({ id }) => id),
    );
    if (chats.some((chat) => chat.sessionId === null)) return true;
    return inWorktree.some((session) => session.id !== sessionId && isSessionOnline(session));
}

/**
 * Whether the agent of an offline session comes to the worktree. It may just be starting, or its computer may just have
 * woken up, so this waits for a sign of life.
 */
async function isSharedSoon(sessionId: string, path: string): Promise<boolean> {
    const away = listSessionsIn(path).filter(
        (session) =>
            session.id !== sessionId && (session.metadata?.lifecycleState !== 'archived' || isAgentExpected(session)),
    );
    return (await Promise.all(away.map(({ id }) => untilOnline(id)))).includes(true);
}
