/*
 * Checks which hashes are accepted as placeholders, with and without padding, and which are
 * refused.
 */
import { expect, test } from 'vitest';
import { thumbhashPlaceholder } from './thumbhash';

test.each([
    ['a wide picture', 'q3UhVYl4h2iXd4h5hnd4h4h2mId3', true],
    ['one with transparency', 'q3WhVQmPeIdol3eIeYZ3eIeIdpiHd3iHdw==', true],
    ['the same without padding', 'q3WhVQmPeIdol3eIeYZ3eIeIdpiHd3iHdw', true],
    ['a byte too few', 'q3UhVYl4h2iXd4h5hnd4h4h2mIc=', false],
    ['a byte too few for transparency', 'q3WhVQmPeIdol3eIeYZ3eIeIdpiHd3iH', false],
    ['a side without length', 'q3UhUIl4h2iXd4h5hnd4h4h2mId3', false],
    ['a letter too many', 'q3UhVYl4h2iXd4h5hnd4h4h2mId3A', false],
    ['no base64', '%%%%%%%%', false],
    ['no text', {}, false],
])('%s', (_, thumbhash, isTaken) => {
    // A refused value gives undefined, not an exception, even for the hash with a letter too many,
    // on which `atob` throws.
    expect(thumbhashPlaceholder(thumbhash)).toEqual(isTaken ? { thumbhash } : undefined);
});
