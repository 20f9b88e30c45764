import { afterEach, expect, test, vi } from 'vitest';
import type { TextKey } from './keys';
import { t } from './t';

afterEach(() => {
    vi.restoreAllMocks();
});

/** Allows calls with wrong arguments, as happen when a key is composed at run time. */
const loose = t as (key: string, params?: object) => string;

test.each([
    [t('common.cancel'), 'Cancel'],
    [loose('common.cancel', { count: 1 }), 'Cancel'],
    [t('time.minutesAgo', { count: 0 }), '0 minutes ago'],
    [t('time.minutesAgo', { count: 1 }), '1 minute ago'],
    [t('time.minutesAgo', { count: 3 }), '3 minutes ago'],
    [t('home.sessionsCount', { count: 1 }), '1 sessions'],
    [t('tools.taskView.moreTools', { count: 1 }), '+1 more tool'],
    [t('settings.featureToggled', { feature: 'Voice', enabled: false }), 'Voice disabled'],
    [t('voiceConfirm.ruleWords.data-destruct'), 'delete, wipe'],
    [t('sessionInfo.updateCliInstructions'), 'Please run npm install -g ombrix@latest'],
])('%s', (text, expected) => {
    expect(text).toBe(expected);
});

test.each([
    ['common.nothing', 'Translation missing: common.nothing'],
    ['common.cancel.more', 'Translation missing: common.cancel.more'],
    ['common.cancel.length', 'Translation missing: common.cancel.length'],
    ['common.constructor', 'Translation missing: common.constructor'],
    ['time.minutesAgo.name', 'Translation missing: time.minutesAgo.name'],
    ['common', 'Invalid translation value type for key: common'],
    ['tools.names', 'Invalid translation value type for key: tools.names'],
])('%s stands for itself', (key, warning) => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    expect(loose(key)).toBe(key);
    expect(warn.mock.calls).toEqual([[warning]]);
});

test('a text that misses its parameters stands for itself', () => {
    const error = vi.spyOn(console, 'error').mockReturnValue();
    expect(loose('time.minutesAgo')).toBe('time.minutesAgo');
    expect(error).toHaveBeenCalledWith('Translation error for key: time.minutesAgo', expect.any(TypeError));
});

// For the type check alone: wrong calls must not compile.
void ((anyKey: TextKey, either: 'common.cancel' | 'items.copiedToClipboard') => {
    // @ts-expect-error no such key
    t('common.cancle');
    // @ts-expect-error a section is no text
    t('common');
    // @ts-expect-error the parameters are missing
    t('time.minutesAgo');
    // @ts-expect-error a count is a number
    t('time.minutesAgo', { count: '1' });
    // @ts-expect-error a plain text takes none
    t('common.cancel', { count: 1 });
    // @ts-expect-error it may be a text that needs parameters
    t(anyKey);
    // @ts-expect-error one of the two needs its label
    t(either);
});
