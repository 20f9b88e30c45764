/**
 * Widens the area that answers to a press, as `hitSlop` does on the phone, in a browser: it knows no such thing, but a
 * pseudo-element belongs to its element.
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
