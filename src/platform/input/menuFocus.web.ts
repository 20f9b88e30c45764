import type { TakeMenuFocus } from './menuFocus.types';

export const takeMenuFocus: TakeMenuFocus = (view) => {
    const menu = view as unknown as HTMLElement | null;
    const before = document.activeElement;
    const find = (selector: string) => menu?.querySelector<HTMLElement>(selector);
    (find('[role=radio][aria-checked=true]') ?? find('[role=radio], [role=button]'))?.focus();
    return () => {
        const { activeElement } = document;
        // What a mouse has clicked to close the menu has the focus by chance. Text fields always show theirs.
        const isLost = menu?.contains(activeElement) || !activeElement?.matches(':focus-visible');
        if (isLost && before instanceof HTMLElement) before.focus();
    };
};
