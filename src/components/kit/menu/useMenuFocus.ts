import { useEffect, useRef } from 'react';
import type { View } from 'react-native';
import { takeMenuFocus } from '@/platform/input/menuFocus';

/** For the view around a menu's rows: it has the keyboard's focus while it is there. Other rows take it anew. */
export function useMenuFocus(rows?: unknown) {
    const menu = useRef<View>(null);
    // biome-ignore lint/correctness/useExhaustiveDependencies: other rows are another menu
    useEffect(() => takeMenuFocus(menu.current), [rows]);
    return menu;
}
