/*
 * Checks how a path is split into repository, worktree folder and worktree name, and when two
 * paths mean one worktree.
 */
import { expect, test } from 'vitest';
import { getRepoPath, getWorktreeFolder, getWorktreeName, isSameWorktree, isWorktreePath } from './worktreePath';

test.each([
    ['/app/src', '/app/src', '', ''],
    ['/app/.ombrix/worktrees/calm-star/src', '/app', '/app/.ombrix/worktrees/calm-star', 'calm-star'],
    [
        '/app/.ombrix/worktrees/calm-star/.ombrix/worktrees/bold-river',
        '/app',
        '/app/.ombrix/worktrees/calm-star/.ombrix/worktrees/bold-river',
        'bold-river',
    ],
    ['C:\\app\\.ombrix\\worktrees\\calm-star\\src', 'C:\\app', 'C:\\app\\.ombrix\\worktrees\\calm-star', 'calm-star'],
    ['C:\\app/.ombrix/worktrees/calm-star/', 'C:\\app', 'C:\\app/.ombrix/worktrees/calm-star', 'calm-star'],
])('%s belongs to %s, in the worktree %j by the name %j', (path, repository, folder, name) => {
    // For nested worktrees the repository ends at the first marker, but folder and name come from
    // the last one. The results are cut from the original path, so backslashes survive.
    expect([getRepoPath(path), getWorktreeFolder(path), getWorktreeName(path)]).toEqual([repository, folder, name]);
    expect(isWorktreePath(path)).toBe(name !== '');
});

// Neither pair lies in a worktree, so the folder keys alone decide: case and slashes are ignored
// only for Windows paths.
test.each([
    ['C:/ws/one', 'c:\\ws\\one', true],
    ['/ws/one', '/ws/One', false],
])('%s and %s are the same worktree: %s', (path, other, isSame) => expect(isSameWorktree(path, other)).toBe(isSame));
