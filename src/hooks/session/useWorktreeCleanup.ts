import { Modal } from '@/modal/Modal';
import { isWorktreeClean, removeWorktree } from '@/sync/newSession/places/worktrees';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { getWorktreeName, isWorktreePath } from '@/utils/paths/worktreePath';

/**
 * Before a session is put away: offers to delete its worktree, when nothing in there waits to be committed and no other
 * session runs there. Whatever fails ends it without a word, since the session is put away all the same.
 */
export async function maybeCleanupWorktree(sessionId: string, path?: string, machineId?: string): Promise<void> {
    if (!path || !machineId || !isWorktreePath(path)) return;
    const isUnneeded = async () => !isSharedBy(sessionId, path) && (await isWorktreeClean(machineId, path));
    if (!(await isUnneeded())) return;
    const isAgreed = await Modal.confirm(
        t('sessionInfo.worktreeCleanupTitle'),
        // By now its user may look at another one.
        `${getWorktreeName(path)}\n\n${t('sessionInfo.worktreeCleanupMessage')}`,
        {
            confirmText: t('sessionInfo.worktreeCleanupDelete'),
            cancelText: t('sessionInfo.worktreeCleanupKeep'),
            destructive: true,
        },
    );
    // The question may stand for minutes, and the agent goes on working meanwhile.
    if (isAgreed && (await isUnneeded())) await removeWorktree(machineId, path);
}

function isSharedBy(sessionId: string, path: string): boolean {
    return storage
        .getState()
        .getActiveSessions()
        .some(({ id, metadata }) => id !== sessionId && metadata?.path === path);
}
