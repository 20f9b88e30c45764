import { expect, it, onTestFinished, vi } from 'vitest';
import { deviceLocales } from './locales';

it('a language that is not well-formed is skipped', () => {
    vi.stubGlobal('window', { navigator: { languages: ['en-US@posix', '', 'zh-TW'] } });
    onTestFinished(() => void vi.unstubAllGlobals());
    expect(deviceLocales()).toEqual([{ languageCode: 'zh', scriptCode: 'Hant' }]);
});
