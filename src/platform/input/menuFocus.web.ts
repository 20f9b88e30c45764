import type { TakeMenuFocus } from './menuFocus.types';

export const takeMenuFocus: TakeMenuFocus = (view) => {
    const menu = view as unknown as HTMLElement | null;
    const before = document.activeElement;
    const find = (selector: string) => menu?.querySelector<HTMLElement>(selector);
    (find('[role=radio][aria-checked=true]') ?? find('[role=radio], [role=button]'))?.focus();
    return () => {
        const { activeElement } = document;
        const isLost = !activeElement || activeElement === document.body || menu?.contains(activeElement);
        if (isLost && before instanceof HTMLElement) before.focus();
    };
};
