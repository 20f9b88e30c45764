import { Modal } from '@/modal/Modal';
import { listChatsBeside, pendingChats } from '@/sync/newSession/pendingChats';
import { isWorktreeClean, removeWorktree } from '@/sync/newSession/places/worktrees';
import { untilArrived } from '@/sync/ops/runningAgent';
import { isStartingIn } from '@/sync/ops/startFolders';
import { isSessionOnline } from '@/sync/sessions/sessionState';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { getWorktreeFolder, getWorktreeName, isSameWorktree, isWorktreePath } from '@/utils/paths/worktreePath';
import type { Decision } from './decidedOn';

/** Asks nobody again, however long a question has stood. */
const DECIDED_ONCE: Decision = {
    holds: async () => true,
    isUntouched: () => true,
    ask: (question) => question(),
};

/**
 * Called before a session is archived or deleted. Offers to delete its worktree, if nothing in there waits to be
 * committed and no other session runs there. Failures are ignored, since the session ends all the same: this only throws
 * where `decision` does.
 */
export async function maybeCleanupWorktree(
    sessionId: string,
    path: string | undefined,
    machineId: string | undefined,
    decision = DECIDED_ONCE,
): Promise<void> {
    if (!path || !machineId || !isWorktreePath(path)) return;
    const folder = getWorktreeFolder(path);
    const isClean = () => isWorktreeClean(machineId, folder);
    const isFree = () => !isShared(sessionId, path);
    if (!(await decision.holds()) || !isFree() || !(await isClean())) return;
    // The wait for other agents comes last: a worktree with changes stays anyway.
    await untilOthersArrived(sessionId, path);
    if (!isFree()) return;
    const isAgreed = await decision.ask(() =>
        Modal.confirm(
            t('sessionInfo.worktreeCleanupTitle'),
            // The user may be looking at another session by now, so the question names the worktree.
            `${getWorktreeName(path)}\n\n${t('sessionInfo.worktreeCleanupMessage')}`,
            {
                confirmText: t('sessionInfo.worktreeCleanupDelete'),
                cancelText: t('sessionInfo.worktreeCleanupKeep'),
                destructive: true,
            },
        ),
    );
    if (!isAgreed || !(await decision.holds())) return;
    await untilOthersArrived(sessionId, path);
    // Last of all, since removing the worktree deletes whatever is in it by then.
    if ((await isClean()) && isFree() && decision.isUntouched()) await removeWorktree(machineId, folder);
}

/** Worktrees of the same name in two repositories count as one, so a folder may be kept without need. */
const listSessionsIn = (path: string) =>
    Object.values(storage.getState().sessions).filter(({ metadata }) => isSameWorktree(path, metadata?.path ?? ''));

/** Whether another session runs in the worktree, even if its agent is idle, or is starting there. */
function isShared(sessionId: string, path: string): boolean {
    if (isStartingIn(path)) return true;
    const inWorktree = listSessionsIn(path);
    const chats = listChatsBeside(
        pendingChats.getState().chats,
        inWorktree.map(({ id }) => id),
    );
    if (chats.some((chat) => chat.sessionId === null)) return true;
    return inWorktree.some((session) => session.id !== sessionId && isSessionOnline(session));
}

/** Waits for other agents that may be coming to the worktree. */
async function untilOthersArrived(sessionId: string, path: string): Promise<void> {
    const others = listSessionsIn(path).filter(({ id }) => id !== sessionId);
    await Promise.all(others.map(({ id }) => untilArrived(id)));
}
