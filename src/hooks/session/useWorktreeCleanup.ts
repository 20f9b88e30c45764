import { Modal } from '@/modal/Modal';
import { isWorktreeClean, removeWorktree } from '@/sync/newSession/places/worktrees';
import { isSessionOnline } from '@/sync/sessions/sessionState';
import { untilOnline } from '@/sync/storage/signOfLife';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { getWorktreeFolder, getWorktreeName, isSameWorktree, isWorktreePath } from '@/utils/paths/worktreePath';
import { catchUpAfterQuestion } from './catchUp';

/**
 * Before a session is put away: offers to delete its worktree, when nothing in there waits to be committed and no other
 * session runs there. Whatever fails ends it without a word, since the session is put away all the same. It only throws
 * where the question has stood for long and nobody can tell whether the agent works again.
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
    if (!(await isUnneeded())) return;
    const askedAt = Date.now();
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
    await catchUpAfterQuestion(sessionId, askedAt);
    if (isAgreed && (await isUnneeded()) && !isNeededAgain()) await removeWorktree(machineId, folder);
}

/**
 * Whether another agent runs in the worktree, at work or at rest. Where two repositories have one of the same name, its
 * folder may stay for nothing. One that is away may be starting, or its computer may just have woken.
 */
async function isSharedBy(sessionId: string, path: string): Promise<boolean> {
    const others = Object.values(storage.getState().sessions).filter(
        ({ id, metadata }) => id !== sessionId && isSameWorktree(path, metadata?.path ?? ''),
    );
    if (others.some(isSessionOnline)) return true;
    const away = others.filter(({ metadata }) => metadata?.lifecycleState !== 'archived');
    return (await Promise.all(away.map(({ id }) => untilOnline(id)))).includes(true);
}
