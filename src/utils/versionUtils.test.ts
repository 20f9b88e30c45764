/*
 * Pins two ways to order versions: one by the core numbers alone, one that also ranks
 * pre-releases. The checks for support, form and parsing follow, each with its own idea of an
 * acceptable text.
 */
import { describe, expect, it } from 'vitest';
import {
    compareVersions,
    compareVersionsWithPrerelease,
    isVersionSupported,
    isWellFormedVersion,
    parseVersion,
} from './versionUtils';

describe('version texts', () => {
    it.each([
        ['0.10.0', '0.9.12', 1],
        ['1.2', '1.2.0', 0],
        ['1.2.1-beta.2', '1.2.1', 0],
        ['1.x.3', '1.2.4', -1],
    ])('compares the numbers of %s and %s', (first, second, order) => {
        expect(compareVersions(first, second)).toBe(order);
        // `toBe` tells 0 from -0, so a plain `-order` would fail for equal versions.
        expect(compareVersions(second, first)).toBe(order === 0 ? 0 : -order);
    });

    // The two longest identifiers would round to the same number, so they are only told apart if
    // compared as digits.
    it('orders pre-releases before their release, numbers by value', () => {
        const ascending = [
            '1.2.0',
            '1.2.1-1',
            '1.2.1-Beta',
            '1.2.1-alpha',
            '1.2.1-beta',
            '1.2.1-beta.2',
            '1.2.1-beta.10',
            '1.2.1-beta.90071992547409931',
            '1.2.1-beta.90071992547409932',
            '1.2.1-beta.x',
            '1.2.1-rc-2.1',
            '1.2.1',
        ];
        // Sorting as plain text and reversing gives a fixed starting order that differs from the
        // expected one.
        const shuffled = [...ascending].sort().reverse();
        expect(shuffled.sort(compareVersionsWithPrerelease)).toEqual(ascending);
        expect(compareVersionsWithPrerelease('1.2.1-beta.02+build', '1.2.1-beta.2')).toBe(0);
    });

    it('tells what is new enough, well formed and readable', () => {
        // The arrow function matters: `map` would otherwise pass the index as the minimum version.
        expect(['0.10.0', '0.9.9', '', undefined, '1.0.0-beta.1'].map((it) => isVersionSupported(it))).toEqual([
            true,
            false,
            false,
            false,
            true,
        ]);
        expect(['1.2.3', '1.2.3-rc.1+b-7', '1.2', '1.2.3.4', 'v1.2.3'].map(isWellFormedVersion)).toEqual([
            true,
            true,
            false,
            false,
            false,
        ]);
        expect(parseVersion('2.0.1-rc.1')).toEqual({ major: 2, minor: 0, patch: 1 });
        expect(parseVersion('1.2')).toBeNull();
    });
});
