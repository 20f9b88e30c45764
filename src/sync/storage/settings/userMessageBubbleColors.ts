/** In the order in which the settings offer them. */
export const USER_MESSAGE_BUBBLE_COLORS = ['gray', 'blue', 'green', 'purple', 'rose', 'sand'] as const;
/**
 * The type comes from the list, and both tables below are records over it, so a colour added to
 * the list does not compile until it has a light and a dark entry.
 */
export type UserMessageBubbleColor = (typeof USER_MESSAGE_BUBBLE_COLORS)[number];

export const DEFAULT_USER_MESSAGE_BUBBLE_COLOR: UserMessageBubbleColor = 'blue';

interface BubbleColors {
    background: string;
    border: string;
    /** Accents drawn on the bubble. */
    indicator: string;
}

interface BubbleGlassColors {
    background: string;
    border: string;
    tint: string;
}

const lightColors: Record<UserMessageBubbleColor, BubbleColors> = {
    blue: { background: '#E8F2FF', border: '#9CC9FF', indicator: '#0A84FF' },
    green: { background: '#E9F7EF', border: '#96D6AE', indicator: '#34C759' },
    purple: { background: '#F0EBFF', border: '#B7A2FF', indicator: '#7D68CF' },
    rose: { background: '#FFF0F5', border: '#F3A4BF', indicator: '#D85D85' },
    sand: { background: '#F1E7D0', border: '#D9C292', indicator: '#B28B3D' },
    gray: { background: '#f0eee6', border: '#f0eee6', indicator: '#8E8E93' },
};

const darkColors: Record<UserMessageBubbleColor, BubbleColors> = {
    blue: { background: '#17324D', border: '#2F6EA8', indicator: '#64B5FF' },
    green: { background: '#173A27', border: '#3D8B58', indicator: '#65D385' },
    purple: { background: '#2B214A', border: '#7D68CF', indicator: '#B8A8FF' },
    rose: { background: '#462232', border: '#C85E82', indicator: '#FF9DBB' },
    sand: { background: '#3A3326', border: '#8D7A55', indicator: '#E8C878' },
    gray: { background: '#2C2C2E', border: '#2C2C2E', indicator: '#8E8E93' },
};

/**
 * Compares with the list itself instead of looking for a key in a table, so inherited names such
 * as 'constructor' are refused, and so are values that are not strings.
 */
export function isUserMessageBubbleColor(value: unknown): value is UserMessageBubbleColor {
    return USER_MESSAGE_BUBBLE_COLORS.some((color) => color === value);
}

export function normalizeUserMessageBubbleColor(value: unknown): UserMessageBubbleColor {
    return isUserMessageBubbleColor(value) ? value : DEFAULT_USER_MESSAGE_BUBBLE_COLOR;
}

/**
 * The value may be anything that was stored. It is normalized before it becomes a key, so the
 * lookup finds an entry in either table.
 */
export function resolveUserMessageBubbleColor(value: unknown, dark: boolean): BubbleColors {
    return (dark ? darkColors : lightColors)[normalizeUserMessageBubbleColor(value)];
}

/**
 * Turns '#E8F2FF' at 0.54 into 'rgba(232, 242, 255, 0.54)'. A colour that is not six hex digits,
 * such as a short '#FFF', comes back unchanged and without the opacity.
 */
function atOpacity(color: string, opacity: number): string {
    const digits = color.replace('#', '');
    if (!/^[0-9a-f]{6}$/i.test(digits)) return color;
    // Each start takes two digits: 'E8' at 0 gives 232, 'F2' at 2 gives 242, 'FF' at 4 gives 255.
    const [red, green, blue] = [0, 2, 4].map((start) => Number.parseInt(digits.slice(start, start + 2), 16));
    return `rgba(${red}, ${green}, ${blue}, ${opacity})`;
}

/** The colours of the same bubble on a glass surface. There gray has only a white shimmer as its border. */
export function resolveUserMessageBubbleGlassColor(value: unknown, dark: boolean): BubbleGlassColors {
    const { background, border, indicator } = resolveUserMessageBubbleColor(value, dark);
    // Gray needs its own case because its opaque border equals its background, so thinning that
    // border would not give the white one. The raw value is normalized again here, as it may be
    // unknown and then counts as blue.
    if (normalizeUserMessageBubbleColor(value) === 'gray') {
        return {
            background: atOpacity(background, dark ? 0.34 : 0.48),
            border: `rgba(255, 255, 255, ${dark ? 0.18 : 0.76})`,
            tint: atOpacity(indicator, dark ? 0.08 : 0.1),
        };
    }
    return {
        background: atOpacity(background, dark ? 0.46 : 0.54),
        border: atOpacity(border, dark ? 0.56 : 0.7),
        tint: atOpacity(indicator, dark ? 0.18 : 0.14),
    };
}

/**
 * Steps through the list in its order and wraps at the end: 'sand' is at 5, and (5 + 1) % 6 is 0,
 * which is gray. An unknown value counts as blue at 1, so green follows.
 */
export function getNextUserMessageBubbleColor(value: unknown): UserMessageBubbleColor {
    const index = USER_MESSAGE_BUBBLE_COLORS.indexOf(normalizeUserMessageBubbleColor(value));
    return USER_MESSAGE_BUBBLE_COLORS[(index + 1) % USER_MESSAGE_BUBBLE_COLORS.length] ?? 'gray';
}
