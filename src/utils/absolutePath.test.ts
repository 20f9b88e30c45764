/*
 * Checks that only a bare "~" or a leading "~/" gives way to the home folder, and that a path
 * stays as it is when no home is known.
 */
import { expect, it } from 'vitest';
import { resolveAbsolutePath } from './absolutePath';

it.each([
    ['~', '/home/u/', '/home/u'],
    ['~/src', '/home/u', '/home/u/src'],
    ['~/a/b', 'C:\\Users\\me\\', 'C:\\Users\\me\\a/b'],
    ['~root/x', '/home/u', '~root/x'],
    ['~\\x', '/home/u', '~\\x'],
    ['/a', '/home/u', '/a'],
    ['~/a', '', '~/a'],
])('%s in the home %s is %s', (path, home, absolute) => {
    expect(resolveAbsolutePath(path, home)).toBe(absolute);
});
