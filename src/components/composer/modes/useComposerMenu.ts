import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import type { MultiTextInputHandle } from '@/components/kit/textField/MultiTextInput';
import { hapticsLight } from '@/platform/input/haptics';
import { keyboard } from '@/platform/input/keyboard';
import { afterKeyboard } from '@/utils/input/afterKeyboard';

export type MenuKind = 'permission' | 'model' | 'effort';

/**
 * Which menu is open. A second press on its button closes the menu, even if the menu still waits for the keyboard to
 * close. It also closes when the layout changes, since the other layout may have no such button: otherwise the menu
 * would be open again as soon as the phone is turned back.
 */
export function useComposerMenu(field: RefObject<MultiTextInputHandle | null>, isPhone: boolean) {
    const [openMenu, setOpenMenu] = useState<MenuKind | null>(null);
    const asked = useRef<{ kind: MenuKind; cancel(): void }>(undefined);
    const closeComposerMenu = useCallback(() => {
        asked.current?.cancel();
        asked.current = undefined;
        setOpenMenu(null);
    }, []);
    // biome-ignore lint/correctness/useExhaustiveDependencies: each layout closes what it leaves open
    useEffect(() => closeComposerMenu, [isPhone]);

    const openComposerMenu = (kind: MenuKind) => {
        hapticsLight();
        const isSecondPress = asked.current?.kind === kind;
        closeComposerMenu();
        if (isSecondPress) return;
        const open = () => setOpenMenu(kind);
        asked.current = { kind, cancel: afterKeyboard(keyboard, open, () => field.current?.blur()) };
    };
    return { openMenu, openComposerMenu, closeComposerMenu };
}
