/*
 * Replays the key events that browsers send around the end of a half-written word, and checks
 * which of them a later listener still hears. Each row holds a name, the events in order and the
 * types that should come through.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { keepInputMethodKeys } from './inputMethod';

const escapeKey = { code: 'Escape', keyCode: 27 };
const enterKey = { code: 'Enter', keyCode: 13 };
const taken = { keyCode: 229 };
const composing = { isComposing: true, ...taken };

// In the Korean row the first Enter is stopped as the input method's. The second goes down as the
// person's own, so its keyup passes too.
it.each<[string, [type: 'keydown' | 'keyup', key: Partial<KeyboardEvent>][], string[]]>([
    [
        'Chromium',
        [
            ['keydown', { ...escapeKey, ...composing }],
            ['keyup', escapeKey],
        ],
        [],
    ],
    [
        'Safari',
        [
            ['keydown', { ...escapeKey, ...taken }],
            ['keyup', escapeKey],
        ],
        [],
    ],
    [
        'WebKitGTK',
        [
            ['keydown', { code: 'Unidentified', ...composing }],
            ['keyup', escapeKey],
        ],
        [],
    ],
    [
        'Firefox',
        [
            ['keyup', { ...escapeKey, ...composing }],
            ['keyup', escapeKey],
        ],
        [],
    ],
    [
        'any browser while the key is held',
        [
            ['keydown', { ...escapeKey, ...composing }],
            ['keydown', { ...escapeKey, repeat: true }],
            ['keyup', escapeKey],
        ],
        [],
    ],
    [
        'a Korean input method, which hands Enter on',
        [
            ['keydown', { ...enterKey, ...composing }],
            ['keydown', enterKey],
            ['keyup', enterKey],
        ],
        ['keydown', 'keyup'],
    ],
])('a key that ends a half-written word is a command only if it comes again: %s', (_, events, heard) => {
    // A bare event target is enough of a window here.
    const page = new EventTarget();
    vi.stubGlobal('window', page);
    onTestFinished(() => void vi.unstubAllGlobals());
    keepInputMethodKeys();
    const told: string[] = [];
    // Added after the filter, because stopping an event silences only the listeners that come
    // later.
    for (const type of ['keydown', 'keyup']) page.addEventListener(type, () => told.push(type));
    // Fields that a row leaves out stay undefined, and count as false.
    for (const [type, key] of events) page.dispatchEvent(Object.assign(new Event(type), key));
    expect(told).toEqual(heard);
});
