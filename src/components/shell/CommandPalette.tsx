import type { ReactNode } from 'react';
import { noShortcutHints, ShortcutHintsContext } from './shortcutHints';

/** Stands around all screens. Where a keyboard has shortcuts, it is what listens to them. */
export function CommandPaletteProvider({ children }: { children: ReactNode }) {
    return <ShortcutHintsContext value={noShortcutHints}>{children}</ShortcutHintsContext>;
}

/** The list of commands that a keyboard calls up. A phone draws none. */
export const CommandPalette = () => null;
