/*
 * Plays the parts of a field and its owner against a `TextFieldRecord`, and checks what the
 * listeners hear and which text is left. Reports of text pass through `readTyped` and then
 * `typed`, as the first notes what the field shows and the second stores the meaning. The tables
 * replay fields that go on reporting an old text after the program has replaced it. The last test
 * covers the reading of keys.
 */
import { expect, it } from 'vitest';
import { readKeyPress } from './textFieldKeys';
import { type TextFieldListeners, TextFieldRecord } from './textFieldRecord';

function openField(text: string) {
    const heard: unknown[] = [];
    const listeners: TextFieldListeners = {
        onChangeText: (value) => heard.push(['text', value]),
        onStateChange: ({ text, selection }) => heard.push(['state', text, selection.start, selection.end]),
        onSelectionChange: ({ start, end }) => heard.push(['selection', start, end]),
    };
    const field = new TextFieldRecord();
    // `rendered` calls no listener, so `heard` is still empty when a test begins.
    field.rendered(text);
    return { field, listeners, take: () => heard.splice(0) };
}

it('tells of text, state and selection in this order, and of a moved caret once', () => {
    const { field, listeners, take } = openField('ab');

    field.typed('ab🙂', listeners);
    expect(take()).toEqual([
        ['text', 'ab🙂'],
        ['state', 'ab🙂', 4, 4],
        ['selection', 4, 4],
    ]);

    // The emoji takes two UTF-16 units, so `typed` has already put the caret at 2 + 2 = 4, and
    // this report brings nothing new.
    field.selected({ start: 4, end: 4 }, listeners);
    expect(take()).toEqual([]);

    // A moved caret is told as selection first and state second, the reverse of a typed text.
    field.selected({ start: 1, end: 2 }, listeners);
    field.selected({ start: 1, end: 2 }, listeners);
    expect(take()).toEqual([
        ['selection', 1, 2],
        ['state', 'ab🙂', 1, 2],
    ]);
});

it('keeps the selection of a replaced text until the field has drawn it', () => {
    const { field, listeners, take } = openField('');
    field.replaced('hello', { start: 5, end: 5 }, listeners);
    expect(take()).toEqual([
        ['text', 'hello'],
        ['state', 'hello', 5, 5],
        ['selection', 5, 5],
    ]);
    expect(field.takePendingSelection()).toEqual({ start: 5, end: 5 });
    expect(field.takePendingSelection()).toBeUndefined();

    // An owner that refuses the text decides what the field holds.
    field.rendered('');
    expect(field.getText()).toBe('');
});

// In the third column a string is a reported text and a number a reported caret. In the first row
// caret 4 is the end of "Done", which proves nothing, so "DoneA" still means "A". In the second,
// caret 0 shows that the field is empty, so "Done again" is meant literally.
it.each<[string, string, (string | number)[], string]>([
    ['Done', '', [4, 'DoneA', 5, 'DoneAn', 6, 'DoneA'], 'A'],
    ['Done', '', [0, 'Done again'], 'Done again'],
    ['Done', '', ['Next'], 'Next'],
    ['Done ni', 'ni', ['Done に', 'Done にh'], 'にh'],
    ['고쳐요', '', ['고쳐용', '고쳐요어'], '어'],
    ['고쳐요', '', ['고쳐용', 1, 'ㅇ '], 'ㅇ '],
    ['고쳐요어', '어', ['고쳐요엄'], '엄'],
    ['Done agan', 'agan', ['Done again '], 'again '],
    ['Done n', 'n', ['Done '], ''],
    ['Read @REA', 'Read @README.md ', ['Read @REAn'], 'Read @README.md n'],
    ['Read @REA', 'Read @README.md ', ['Read @README.md n'], 'Read @README.md n'],
    ['', 'A draft ', ['N'], 'A draft N'],
    ['/goal\n', '/goal ', ['/goal\nk', 7, '/goal\nke'], '/goal ke'],
    ['/goal\n', '/goal ', [6, '/goal k', 7, '/goal ke'], '/goal ke'],
    ['/goal\n', '/goal ', [6, '/goal', 5, '/goal\n'], '/goal\n'],
])('knows what is meant when "%s" was replaced by "%s", and the field tells texts and carets: %j', (...row) => {
    const [old, replacement, told, meant] = row;
    const caret = { start: replacement.length, end: replacement.length };
    for (const isOwners of [false, true]) {
        const { field, listeners } = openField('');
        // Without this the record awaits no confirmation, and "DoneA" would stay "DoneA".
        field.refusesFromNow(true);
        const tell = (next: string | number) => {
            if (typeof next === 'string') field.typed(field.readTyped(next), listeners);
            else field.selected({ start: next, end: next }, listeners);
        };
        tell(old);
        // `rendered` leaves the selection alone while `replaced` moves it, yet later reports must
        // be read alike.
        if (isOwners) field.rendered(replacement);
        else field.replaced(replacement, caret, listeners);
        told.forEach(tell);
        expect(field.getText()).toBe(meant);
    }
});

it.each(['/goal\nx', '/goal x'])(
    'empties a field that shows "%s", which may have taken "/goal " without a word',
    (shown) => {
        const { field, listeners } = openField('');
        field.refusesFromNow(true);
        field.typed(field.readTyped('/goal\n'), listeners);
        field.replaced('/goal ', { start: 6, end: 6 }, listeners);
        field.typed(field.readTyped('/goal\nx'), listeners);
        // The first replacement is still unconfirmed here, so the record notes two beginnings that
        // "" may have replaced: "/goal\nx", as last reported, and "/goal x", as meant. Either one
        // is cut off the next report, which leaves "n".
        field.rendered('');
        field.typed(field.readTyped(`${shown}n`), listeners);
        expect(field.getText()).toBe('n');
    },
);

it('offers the keys that are commands, whatever the keyboard calls them', () => {
    expect(readKeyPress({ key: 'Up', shiftKey: true })).toMatchObject({ key: 'ArrowUp', shiftKey: true });
    expect(readKeyPress({ key: 'Enter' })).toEqual({ key: 'Enter', shiftKey: false, isHeld: false });
    expect(readKeyPress({ key: 'a' })).toBeUndefined();
});
