/** Tells a screen reader that a button is on. A browser takes this from `aria-pressed`, the phone from `selected`. */
export const selectedButton = (isSelected: boolean | undefined) => ({
    'aria-pressed': isSelected,
    accessibilityState: { selected: isSelected },
});
