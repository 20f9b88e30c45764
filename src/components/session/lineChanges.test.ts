import { expect, it } from 'vitest';
import { compactCount, visibleKezGitLineChanges } from './lineChanges';

it.each([
    [Number.NaN, '0'],
    [-4, '0'],
    [999.4, '999'],
    [999.5, '1k'],
    [1050, '1.1k'],
    [1150, '1.2k'],
    [1234, '1.2k'],
    [4949, '4.9k'],
    [4950, '5k'],
    [5499, '5k'],
    [5500, '6k'],
    [999_999, '1000k'],
])('%s is written %s', (count, text) => expect(compactCount(count)).toBe(text));

it('files without changed lines give no badge', () => {
    const summary = { changedFiles: 3, countsExact: false, insertions: 0, deletions: 0 };
    expect(visibleKezGitLineChanges(summary)).toBeNull();
    expect(visibleKezGitLineChanges({ ...summary, deletions: 2 })).toEqual({
        insertions: 0,
        deletions: 2,
        approximate: true,
    });
});
