import type { ShortcutChord, ShortcutModifier } from '@/utils/input/shortcuts';

/** What a computer with a keyboard and a pointer offers. */
export interface Desktop {
    shortcutModifier: ShortcutModifier;
    /** Calls back whenever these keys are pressed with the modifier. Gives the way to stop. */
    onChord(chord: ShortcutChord, listener: () => void): () => void;
}
