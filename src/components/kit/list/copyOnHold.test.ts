/*
 * Checks the order in which `textToCopy` falls back: a text in `copy`, then a detail that is not
 * empty, then a subtitle that is a text, then the title.
 */
import { createElement } from 'react';
import { expect, it } from 'vitest';
import { textToCopy } from './copyOnHold';

const title = 'Machine';

it.each([
    [{ title, copy: 'the whole id', detail: 'short' }, 'the whole id'],
    [{ title, copy: true, detail: 'detail', subtitle: 'subtitle' }, 'detail'],
    [{ title, copy: true, detail: '', subtitle: 'subtitle' }, 'subtitle'],
    [{ title, copy: true, subtitle: createElement('p') }, 'Machine'],
])('copies the most telling text of %o', (row, text) => {
    expect(textToCopy(row)).toBe(text);
});
