/*
 * Runs `readPictureSource` over sample addresses, one test per row, and checks which of the three
 * kinds each becomes. The rows cover letter case, a user part before "@", a backslash, and schemes
 * that must not reach the picture view.
 */
import { expect, test } from 'vitest';
import { readPictureSource } from './pictureSource';

test.each([
    ['data:image/png;base64,iVBORw0KGgo=', { kind: 'inline', uri: 'data:image/png;base64,iVBORw0KGgo=' }],
    ['DATA:image/JPG;base64,/9j/4AAQ', { kind: 'inline' }],
    ['HTTP://192.168.1.1:8080/a', { kind: 'web', uri: 'http://192.168.1.1:8080/a', host: '192.168.1.1:8080' }],
    ['https://good.example@evil.example/a', { kind: 'web', host: 'evil.example' }],
    ['https://a.example\\@b.example/', { kind: 'web', uri: 'https://a.example/@b.example/', host: 'a.example' }],
    ...['thumbhash:/%%%', 'blurhash:/00/9999/9999', 'file:///a.png', 'a.png', 'data:text/html,a', 'http://['].map(
        (url): [string, object] => [url, { kind: 'none' }],
    ),
    // An SVG drawing, under its own type and under another.
    ['data:image/svg+xml;base64,PHN2ZyB4', { kind: 'none' }],
    ['data:image/png;base64,PHN2ZyB4', { kind: 'none' }],
])('the picture at %s', (url, expected) => {
    // `toMatchObject` ignores fields that a row leaves out, so a row may name just the kind or the
    // host.
    expect(readPictureSource(url)).toMatchObject(expected);
});
