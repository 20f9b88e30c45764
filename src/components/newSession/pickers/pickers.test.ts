/*
 * Checks the pure rules behind the pickers and the new-session layout with tables of input and
 * expected result. Nothing is rendered; the helpers are called directly with plain values, and
 * each case stands alone.
 */
import { expect, it } from 'vitest';
import { normalizePathForComparison } from '@/utils/paths/comparePaths';
import { getNewSessionSidebarLayout } from '../sidebarLayout';
import { getModePickerItems } from './pickerItems';
import { resolvePickerToggleAction } from './pickerState';
import { resolveFoldersHeight, resolvePopupTop } from './popupPlacement';

it.each([
    [' ~/app// ', '/home/ada/app'],
    ['/', '/'],
    ['C:\\', 'C:\\'],
    ['C:\\work\\', 'C:\\work'],
    ['  ', null],
])('compares the folder "%s" as %s', (typed, compared) => {
    expect(normalizePathForComparison(typed, '/home/ada')).toBe(compared);
});

it('groups models where the first of their provider stood', () => {
    const north = { providerId: 'n', providerName: 'North', description: 'North' };
    // The position becomes the key, so the expected order 0, 2, 1, 3 shows that the second North
    // model moved up while the two without a provider stayed together.
    const options = [north, { description: 'Own' }, north, {}].map((rest, at) => ({ key: `${at}`, name: '', ...rest }));
    expect(getModePickerItems(options).map(({ key, section, subtitle }) => [key, section, subtitle])).toEqual([
        ['0', 'North', undefined],
        ['2', 'North', undefined],
        ['1', undefined, 'Own'],
        ['3', undefined, undefined],
    ]);
});

it.each([
    ['path', 'path', 'close-active'],
    [null, 'path', 'keep-pending'],
    ['machine', null, 'open'],
] as const)('asked for the folder with %s open and %s waiting: %s', (activePicker, pendingPicker, action) => {
    expect(resolvePickerToggleAction({ activePicker, pendingPicker, requestedPicker: 'path' })).toBe(action);
});

// With no lift the composer starts at 900 - 24 - 100 = 776, so the agent popup lies at 776 - 200 -
// 10 = 566. A lift of 500 would put the path popup at 8, and the limit below the header raises it
// to 88.
it.each([
    ['agent', {}, 566],
    ['machine', {}, 460],
    ['path', { lift: 300 }, 208],
    ['path', { lift: 500 }, 88],
    ['path', { panelHeight: 0 }, 200],
] as const)('places the %s popup with %j at %i', (picker, changes, top) => {
    const around = {
        windowHeight: 900,
        safeArea: { top: 24, bottom: 24 },
        lift: 0,
        composerHeight: 100,
        panelHeight: 96,
    };
    expect(resolvePopupTop(picker, 200, { ...around, ...changes })).toBe(top);
});

it.each([
    [1, 1, 3.5],
    [2, 1, 3.5],
    [1, 1.5, 3.5],
    [2, 1.5, 2.5],
])('shows half a folder more below %i small lines with letters of %d', (smallLines, fontScale, rows) => {
    expect(resolveFoldersHeight(smallLines, fontScale)).toBe(rows * 44);
});

it.each([
    [{}, [true, true, 330]],
    [{ zenMode: true, windowWidth: 2000 }, [true, false, 360]],
    [{ platform: 'android' }, [false, false, 330]],
])('has room for a sidebar with %j', (changes, expected) => {
    const desktop = { platform: 'web', isMac: false, fileDiffsSidebarEnabled: true, zenMode: false, windowWidth: 1100 };
    // `Object.values` follows the order in which the layout object is written, so reordering its
    // fields breaks these expectations.
    expect(Object.values(getNewSessionSidebarLayout({ ...desktop, ...changes }))).toEqual(expected);
});
