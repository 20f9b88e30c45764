/*
 * Checks that "~" is expanded to the home folder and that paths below it are shortened again.
 */
import { expect, it } from 'vitest';
import { formatPathRelativeToHome, resolveAbsolutePath } from './homePath';

it.each([
    ['~', '/home/u/', '/home/u'],
    ['~/src', '/home/u', '/home/u/src'],
    ['~/a/b', 'C:\\Users\\me\\', 'C:\\Users\\me\\a/b'],
    ['~root/x', '/home/u', '~root/x'],
    ['~\\a\\b', 'C:\\Users\\me', 'C:\\Users\\me\\a\\b'],
    ['~\\x', '/home/u', '~\\x'],
    ['/a', '/home/u', '/a'],
    ['~/a', '', '~/a'],
])('%s in the home %s is %s', (path, home, absolute) => {
    // The home decides the separator that is put in, while the rest keeps its own: "~/a/b" becomes
    // "C:\Users\me\a/b". "~root" and, outside Windows, "~\x" are ordinary names.
    expect(resolveAbsolutePath(path, home)).toBe(absolute);
});

it.each([
    ['/home/ada/work/app', '/home/ada/', '~/work/app'],
    ['/home/ada', '/home/ada', '~'],
    ['/home/adam/app', '/home/ada', '/home/adam/app'],
    ['/srv/app', '/home/ada', '/srv/app'],
    ['C:\\Users\\ada\\app', 'C:\\Users\\ada', '~/app'],
    ['/srv/app', undefined, '/srv/app'],
])('%s seen from %s is %s', (path, home, shown) => expect(formatPathRelativeToHome(path, home)).toBe(shown));
