/*
 * Checks which beginnings mark a Windows path: the first four do, "/c/app" does not.
 */
import { expect, it } from 'vitest';
import { isWindowsPath } from './windowsPath';

it('knows a folder of Windows by its beginning', () => {
    const folders = ['c:/app', 'C:\\', '\\\\server\\app', '~\\app', '/c/app', '~/app', '~', ''];
    expect(folders.filter(isWindowsPath)).toEqual(folders.slice(0, 4));
});
