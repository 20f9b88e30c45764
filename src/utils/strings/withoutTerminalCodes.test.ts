/*
 * Compares what is left of terminal output after codes, carriage returns and backspaces have been
 * applied, including codes that are cut off. A second test holds the running time down for long,
 * repetitive input.
 */
import { expect, it } from 'vitest';
import { withoutTerminalCodes } from './withoutTerminalCodes';

const ESC = '\u001B';

it.each([
    [`${ESC}[31m×${ESC}[39m keeps ${ESC}[38:5:196mred${ESC}[m`, '× keeps red'],
    [
        `${ESC}[?25l${ESC}[2K${ESC}[1GBuilt, see ${ESC}]8;;https://a.example\u0007the guide${ESC}]8;;${ESC}\\${ESC}[?25h`,
        'Built, see the guide',
    ],
    [`${ESC}]0;npm test\u0007${ESC}(B${ESC}7ok${ESC}8${ESC}=`, 'ok'],
    // An agent cuts long outputs anywhere, and not every title has an end.
    [`a${ESC}[38;5`, 'a'],
    [`a${ESC}]8;;https://a.ex`, 'a'],
    [`${ESC}]0;open\nnext line`, '0;open\nnext line'],
    [`a${ESC}`, 'a'],
    [' 10%\r 60%\r100%\r\nSaved\r\n\r\nEnd', '100%\nSaved\n\nEnd'],
    ['Reading 99%\rReading 100%\r', 'Reading 100%'],
    ['[ ] Build\r[x]', '[x] Build'],
    ['🚀🚀\rab1', 'ab1🚀'],
    [`Receiving objects: 99% (99/100)\rdone.${ESC}[K\nnext`, 'done.\nnext'],
    [`${ESC}[2K${ESC}[1G⠋ Installing${ESC}[2K${ESC}[1G⠙ Installing${ESC}[2K${ESC}[1Gadded 3`, 'added 3'],
    ['N\bNA\bAM\bME\bE\n\b\bls - list', 'NAME\nls - list'],
    ['a\tb\n', 'a\tb\n'],
])('a terminal shows %j as %j', (output, shown) => {
    expect(withoutTerminalCodes(output)).toBe(shown);
});

// The pieces follow an opened code and repeat a million times. A pattern that scanned the rest of
// the text again from each position would take quadratic time here.
it.each(['\r', '\b', `${ESC}[`, `${ESC}]`, `${ESC}[0;`, ' 1%\r', `${ESC}[2Ka`, '0'])(
    'takes its time only once, for megabytes of %j',
    (piece) => {
        const start = performance.now();
        withoutTerminalCodes(`${ESC}[${piece.repeat(1_000_000)}`);
        // Linear work fits well within this bound, even on a slow machine.
        expect(performance.now() - start).toBeLessThan(5_000);
    },
);
