/*
 * Checks which commands `commandFor` accepts for Windows, and that it leaves them alone elsewhere.
 */
import { expect, it } from 'vitest';
import { gitCommand } from '@/utils/git/gitCommand';
import { quoteShellPath } from '@/utils/paths/quoteShellPath';
import { commandFor } from './shellCommand';

/**
 * The name appears twice, after "HEAD:./" and as a word of its own, so each row tests both places.
 */
const diff = (name: string) => gitCommand('diff', `HEAD:./${quoteShellPath(name)} -- ${quoteShellPath(name)}`);

it.each([
    ['git status && (git diff || echo none)', true],
    [diff('posts.$id (b) & c'), true],
    [diff('a$(calc).ts'), false],
    [diff('a`calc`.ts'), false],
    [diff('a”; calc; “.ts'), false],
    [diff('a"b'), false],
    [diff('a\nb'), false],
    [diff('%TEMP%'), false],
    // The next word of the command would belong to the name.
    [diff('a --output=b\\'), false],
    ['test -e a || echo b', false],
    ['git show a | base64', false],
    ['{ git status; }', false],
    ["echo '*'", false],
    ['$(git status)', false],
    ['git log --format=%H', false],
])('the shell of Windows understands %j: %s', (command, isUnderstood) => {
    // Even a command that Windows refuses passes unchanged here. For Windows only null or not null
    // is checked, not the rewritten text.
    expect(commandFor(false, command)).toBe(command);
    expect(commandFor(true, command) !== null).toBe(isUnderstood);
});
