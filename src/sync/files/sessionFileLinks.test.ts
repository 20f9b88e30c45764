/*
 * Checks how a written path becomes a link, or null, and that a path spelled for a link or an
 * address is read back unchanged. The tables give an input, mostly with the session's folder
 * beside it, and the parts expected of the result. The cases share no state, so each can run
 * alone.
 */
import { expect, it } from 'vitest';
import { getFileRoute, readFileAddress } from './fileAddress';
import { hasFileLikeEnding, parseSessionFileLink, splitSessionFileText } from './fileLinksInText';
import { normalizePath, resolveListedPath, resolveSessionFilePath, spellListedPath } from './sessionFileLinks';

// Above a root there is nothing, so "/../x" loses its "..". Without a root the folder above is
// unknown and the ".." stays: in "a/../../b" the first one removes "a", the second is kept.
it.each([
    ['a//b/./c/../d', 'a/b/d'],
    ['a/../../b', '../b'],
    ['/../x', '/x'],
    ['C:\\proj\\src\\..\\lib', 'C:/proj/lib'],
    ['./', ''],
    ['///', '/'],
])('tidies %s', (path, tidy) => expect(normalizePath(path)).toBe(tidy));

it.each([
    ['src/app.py:42:7', '/home/me/proj', ['/home/me/proj/src/app.py', 'src/app.py', 42, 7]],
    ['a:1:2:3', '/p', ['/p/a:1', 'a:1', 2, 3]],
    ['../proj2/x.md', '/me/proj', ['/me/proj2/x.md', null, null, null]],
    ['~/notes.txt', '/Users/ann/app', ['/Users/ann/notes.txt', null, null, null]],
    ['~/notes.txt', '/srv/app', ['/srv/app/~/notes.txt', '~/notes.txt', null, null]],
    ['FILE:///p/a%20b.txt', '/p/', ['/p/a b.txt', 'a b.txt', null, null]],
    ['file:///p/100%', '/p', ['/p/100%', '100%', null, null]],
    ['/p', '/p/', ['/p', '.', null, null]],
    ['C:/Proj/a.txt', 'c:/proj', ['C:/Proj/a.txt', null, null, null]],
    ['c:\\proj\\a.txt', 'C:\\proj', ['c:/proj/a.txt', 'a.txt', null, null]],
    ['etc/hosts', '/', ['/etc/hosts', 'etc/hosts', null, null]],
    ['x.py:7', 'D:\\', ['D:/x.py', 'x.py', 7, null]],
    ['/x.txt', null, ['/x.txt', null, null, null]],
    ['x.txt', null, null],
    [' ', '/p', null],
])('places %s beside %s', (text, root, expected) => {
    const link = resolveSessionFilePath(text, root);
    expect(link && [link.absolutePath, link.relativePath, link.line, link.column]).toEqual(expected);
});

it.each(['log:3', 'a:1:2', ' blank ', '~/x', 'plain.txt'])('the listed name "%s" stays whole', (name) => {
    expect(resolveListedPath(name, '/home/me/p')?.relativePath).toBe(name);
    // "log:3" is spelled "./log:3/.", which no longer ends like a line number and has no blanks at
    // its ends to trim. Resolving then drops both dots.
    expect(resolveSessionFilePath(spellListedPath(name), '/home/me/p')?.relativePath).toBe(name);
});

it.each(['src\\a.txt', 'C:\\x.txt'])('a backslash in the listed name "%s" separates no folders', (name) => {
    expect(resolveListedPath(name, '/home/me/p')?.absolutePath).toBe(`/home/me/p/${name}`);
    // The root, unlike the listed name, does have its backslashes turned into slashes.
    expect(resolveListedPath('src/a.txt', 'C:\\p')?.absolutePath).toBe('C:/p/src/a.txt');
});

it('a path survives the address, and a damaged one is taken as it stands', () => {
    const path = 'ab>é/?? +=%20 文件.txt';
    const parameter = new URL(getFileRoute('s', path), 'https://app.example').searchParams.get('path') ?? '';
    expect(readFileAddress({ path: parameter, line: '30x', column: '0' })).toEqual({ path, line: 30, column: null });
    // A column without a readable line is dropped, even if it is a valid number.
    expect(readFileAddress({ path: 'a.txt', line: 'x', column: '3' })).toEqual({
        path: 'a.txt',
        line: null,
        column: null,
    });
});

// Bare words need more than a slash or an ending alone: "docs/notes" and "app.py:12" stay text,
// while "./app.py:12" is a link.
it.each([
    ['./app.py:12', true],
    ['docs/README', true],
    ['a/.env', true],
    ['app.py:12', false],
    ['README', false],
    ['docs/notes', false],
    ['https://x.example/a.js', false],
    ['/session/a.txt', false],
])('in a sentence, %s is a link: %s', (text, isLink) => {
    expect(parseSessionFileLink(text, { sessionRoot: '/p', bareText: true }) !== null).toBe(isLink);
});

it('finds a path with blanks in a sentence, without its brackets', () => {
    const segments = splitSessionFileText('See (docs/my notes.md:3), then go', '/p');
    expect(segments.map(({ text, link }) => [text, link?.line])).toEqual([
        ['See (', undefined],
        ['docs/my notes.md:3', 3],
        ['), then go', undefined],
    ]);
    expect(['x.tar.gz', 'version.10', 'a.'].map(hasFileLikeEnding)).toEqual([true, false, false]);
});
