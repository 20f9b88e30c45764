/*
 * Tests the browser's loader with a played document and played typefaces, as neither exists here.
 * The first test asks whether the start waits for files that never come, the second what is drawn
 * in their place once the loader's patience ends.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { registerFonts } from './fontLoader.web';

const load = vi.hoisted(() => vi.fn());
vi.mock('expo-font', () => ({ loadAsync: load }));
vi.mock('expo-asset', () => ({ Asset: { fromModule: (uri: string) => ({ uri }) } }));

class FaceOnItsWay {
    /**
     * Faces share the mock with Expo's loader, so letters and icons hang together.
     */
    load = load;
}

it.each([
    ['waits for typefaces', 1, false],
    ['does not wait for them where they are switched off', 0, true],
])('the start %s', async (_, size, isOver) => {
    vi.stubGlobal('document', { documentElement: { style: {} }, fonts: { size } });
    onTestFinished(() => void vi.unstubAllGlobals());
    vi.stubGlobal('FontFace', FaceOnItsWay);
    load.mockReturnValue(new Promise(() => {}));
    // Promises that can settle do so before this timer fires. So `false` wins the race only if the
    // start still waits.
    const later = new Promise((resolve) => setTimeout(resolve, 0, false));
    const started = registerFonts({ Sans: 'sans.ttf' }, { Icons: 'icons.ttf' }).then(() => true);
    expect(await Promise.race([started, later])).toBe(isOver);
});

it('typefaces that never come, as on a dead line, give way to those of the system, bold ones to bold ones', async () => {
    vi.useFakeTimers();
    const added: string[] = [];
    class StalledFace {
        constructor(
            private readonly family: string,
            private readonly source: string,
        ) {}
        load = () => (this.source.startsWith('url') ? new Promise(() => {}) : Promise.resolve(this));
        toString = () => `${this.family}: ${this.source}`;
    }
    const fonts = { size: 1, add: (face: StalledFace) => added.push(String(face)) };
    vi.stubGlobal('document', { documentElement: { style: {} }, fonts });
    vi.stubGlobal('FontFace', StalledFace);
    onTestFinished(() => void vi.unstubAllGlobals().useRealTimers());
    load.mockResolvedValue(undefined);
    const started = registerFonts({ Sans: 'sans.ttf', Sans_SemiBold: 'bold.ttf' }, { Icons: 'icons.ttf' });
    await vi.advanceTimersByTimeAsync(12_000);
    await started;
    expect(added).toEqual([
        expect.stringMatching(/^Sans: local\("Segoe UI"\)/),
        expect.stringMatching(/^Sans_SemiBold: local\("Segoe UI Bold"\).*local\("Arial Bold"\)/),
    ]);
});
