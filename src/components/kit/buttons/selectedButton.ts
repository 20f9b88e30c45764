/** Tells a screen reader that a button is on. The browser knows one that is pressed in, the phone one that is selected. */
export const selectedButton = (isSelected: boolean | undefined) => ({
    'aria-pressed': isSelected,
    accessibilityState: { selected: isSelected },
});
