import type { ShortcutChord, ShortcutModifier } from '@/utils/input/shortcuts';

/** What a computer with a keyboard and a pointer offers. */
export interface Desktop {
    shortcutModifier: ShortcutModifier;
    /** Calls the listener whenever these keys are pressed with the modifier. Returns the function that removes it. */
    onChord(chord: ShortcutChord, listener: () => void): () => void;
}
