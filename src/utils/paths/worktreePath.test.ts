import { expect, test } from 'vitest';
import { getRepoPath, getWorktreeName } from './worktreePath';

test.each([
    ['/app/src', '/app/src', ''],
    ['/app/.ombrix/worktrees/calm-star/src', '/app', 'calm-star'],
    ['/app/.ombrix/worktrees/calm-star/.ombrix/worktrees/bold-river', '/app', 'bold-river'],
])('%s belongs to %s as %j', (path, repository, name) => {
    expect([getRepoPath(path), getWorktreeName(path)]).toEqual([repository, name]);
});
