import { getPreferredShortcutModifier } from '@/utils/input/shortcuts';
import type { Desktop } from './desktop.types';

const shortcutModifier = getPreferredShortcutModifier(globalThis.navigator);

export const desktop: Desktop | null = {
    shortcutModifier,
    onChord({ code, altKey = false, shiftKey = false }, listener) {
        const onKey = (event: KeyboardEvent) => {
            // On some keyboards AltGr writes letters, and the browser reports it as Control and Alt.
            const isHeld =
                shortcutModifier === 'meta' ? event.metaKey : event.ctrlKey && !event.getModifierState('AltGraph');
            if (!isHeld || event.code !== code || event.altKey !== altKey || event.shiftKey !== shiftKey) return;
            event.preventDefault();
            if (!event.repeat) listener();
        };
        // Captured, to come before text fields, which do not pass their keys on.
        window.addEventListener('keydown', onKey, true);
        return () => window.removeEventListener('keydown', onKey, true);
    },
};
