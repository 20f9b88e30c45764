/*
 * Checks that tabs become blanks up to the next stop, here every four columns.
 */
import { expect, it } from 'vitest';
import { expandTabs } from './expandTabs';

it.each([
    ['\tif x {\n\t\treturn\n\t}', '    if x {\n        return\n    }'],
    ['12K\t./src\n1.2M\t./dist', '12K ./src\n1.2M    ./dist'],
    ['ok  \tshop/cart\t0.3s\r\n\tend', 'ok      shop/cart   0.3s\r\n    end'],
    // These characters are as wide as two letters each.
    ['日本\tx', '日本    x'],
    ['\t', '    '],
])('%j is drawn as %j', (text, drawn) => {
    // A tab at a stop still gives a full step: "1.2M" fills four columns and gets four blanks,
    // "12K" gets one.
    expect(expandTabs(text, 4)).toBe(drawn);
});

it('a text that grows keeps what is drawn of it', () => {
    const text = 'a\tb\n\tc日\t\n';
    const drawn = expandTabs(text, 4);
    for (let end = 0; end < text.length; end++) {
        // Text that arrives in pieces must not shift what is already drawn.
        expect(drawn.startsWith(expandTabs(text.slice(0, end), 4))).toBe(true);
    }
});
