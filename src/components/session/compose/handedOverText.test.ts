/*
 * Checks how a draft handed over to a new session is merged with text that was typed on in the
 * field meanwhile.
 */
import { expect, it } from 'vitest';
import { handedOverText } from './handedOverText';

it.each([
    ['unsent', '', '', 'unsent'],
    ['unsent', '', 'n', 'unsent\n\nn'],
    ['unsent\n\nty', 'ty', 'typ', 'unsent\n\ntyp'],
    ['typo', 'typo', 'typ', 'typ'],
    ['unsent\n\nty\n\nmine', 'ty', 'typ', 'unsent\n\ntyp\n\nmine'],
])('the draft %j, of which the field held %j and holds %j, becomes %j', (draft, before, now, text) => {
    expect(handedOverText(draft, before, now)).toBe(text);
});
