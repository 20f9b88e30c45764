import type { ReactNode } from 'react';
import { noShortcutHints, ShortcutHintsContext } from './shortcutHints';

/** Stands around all screens, and tells them which hints of keyboard shortcuts to show. On a phone these are none. */
export function CommandPaletteProvider({ children }: { children: ReactNode }) {
    return <ShortcutHintsContext value={noShortcutHints}>{children}</ShortcutHintsContext>;
}

/** The list of commands that a keyboard shortcut opens. A phone has no such shortcut, so this draws nothing. */
export const CommandPalette = () => null;
