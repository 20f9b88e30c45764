/**
 * Widens the area that answers to a press in a browser, which ignores `hitSlop`. The margin is a pseudo-element, and a
 * press on it counts as a press on the element itself.
 */
export const touchMargin = (points: number) => ({
    _web: {
        _before: {
            content: '""',
            position: 'absolute' as const,
            top: -points,
            right: -points,
            bottom: -points,
            left: -points,
        },
    },
});
