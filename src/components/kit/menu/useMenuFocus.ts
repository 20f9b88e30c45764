import { useEffect, useRef } from 'react';
import type { View } from 'react-native';
import { takeMenuFocus } from '@/platform/input/menuFocus';

/**
 * Gives the ref for the view around a menu's rows. While this view is mounted, the keyboard's focus is in it. When
 * `rows` changes, the focus goes to the new rows.
 */
export function useMenuFocus(rows?: unknown) {
    const menu = useRef<View>(null);
    // biome-ignore lint/correctness/useExhaustiveDependencies: other rows are another menu
    useEffect(() => takeMenuFocus(menu.current), [rows]);
    return menu;
}
