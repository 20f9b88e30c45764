import { expect, it, onTestFinished, vi } from 'vitest';
import { registerFonts } from './fontLoader.web';

const load = vi.hoisted(() => vi.fn());
vi.mock('expo-font', () => ({ loadAsync: load }));
vi.mock('expo-asset', () => ({ Asset: { fromModule: (uri: string) => ({ uri }) } }));

class FaceOnItsWay {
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
    const later = new Promise((resolve) => setTimeout(resolve, 0, false));
    const started = registerFonts({ Sans: 'sans.ttf' }, { Icons: 'icons.ttf' }).then(() => true);
    expect(await Promise.race([started, later])).toBe(isOver);
});
