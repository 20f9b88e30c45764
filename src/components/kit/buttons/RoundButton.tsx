/*
 * Draws a round-ended button with a title and an optional icon, and hides both under a spinner
 * while it is busy. A press goes to `onPress` or, without one, to `action`, whose progress the
 * button follows itself unless the caller passes `loading`. The outer pressable takes the touches,
 * and the view inside it carries the background. The size picks the measures of both, and the
 * display picks the background, its pressed variant and the colour that title, icon and spinner
 * share.
 */
import { memo, useState } from 'react';
import {
    type GestureResponderEvent,
    Pressable,
    type StyleProp,
    type TextStyle,
    View,
    type ViewStyle,
} from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';
import type { Theme } from '@/constants/theme';
import { createSingleFlight } from '@/utils/async/singleFlight';
import { Icon, type IconName } from '../Icon';
import { Spinner } from '../Spinner';
import { scaledLines } from '../scaledLines';
import { Text } from '../Text';
import { primaryColors } from './primaryColors';
import { touchMargin } from './touchMargin';

/**
 * Each value is also a key of `styles`, both alone and with `Pressed` appended, so a new value
 * needs two entries there.
 */
type Display = 'default' | 'inverted';

interface RoundButtonProps {
    title?: string;
    /** Before the title. */
    icon?: IconName;
    size?: keyof typeof SIZES;
    display?: Display;
    onPress?: (press: GestureResponderEvent) => void;
    /**
     * Runs when there is no `onPress`: the button is busy until it ends. It has to report its own failures: the button
     * ignores them.
     */
    action?: () => Promise<unknown>;
    /** When given, it alone decides whether the button is busy. */
    loading?: boolean;
    disabled?: boolean;
    style?: StyleProp<ViewStyle>;
    textStyle?: StyleProp<TextStyle>;
}

/**
 * `touchMargin` is added on every side of the button, so the lower sizes still answer over a fair
 * height: 44 + 2 × 4 = 52 for normal and 32 + 2 × 8 = 48 for small.
 */
const SIZES = {
    large: { height: 50, fontSize: 17, lineHeight: 22, touchMargin: 0, padding: 24 },
    normal: { height: 44, fontSize: 15, lineHeight: 20, touchMargin: 4, padding: 20 },
    small: { height: 32, fontSize: 13, lineHeight: 17, touchMargin: 8, padding: 14 },
};

const ignore = () => {};

export const RoundButton = memo((props: RoundButtonProps) => {
    const { title, icon, size = 'large', display = 'default', onPress, action, loading, disabled = false } = props;
    const [isRunning, setRunning] = useState(false);
    // Kept in state so that every render uses the same runner. One made anew in each render would
    // know nothing of an action that is still going on.
    const [runOnce] = useState(() => createSingleFlight(setRunning));
    // A `loading` of false also wins over `isRunning`; only leaving it out hands the decision to
    // the button.
    const isBusy = loading ?? isRunning;
    const press = (event: GestureResponderEvent) => {
        // A busy button is not `disabled`, so it keeps its full opacity and still receives
        // presses. They end here.
        if (isBusy) return;
        if (onPress) onPress(event);
        else if (action && loading === undefined) void runOnce(action, ignore);
        else action?.().catch(ignore);
    };
    return (
        <Pressable
            role="button"
            aria-label={title}
            aria-busy={isBusy}
            disabled={disabled}
            hitSlop={SIZES[size].touchMargin}
            style={[styles.target(size), disabled && styles.disabled, props.style]}
            onPress={press}
        >
            {({ pressed }) => (
                <View
                    // The phone leaves out a view that has no background, and makes it only while the button is
                    // pressed. If the press closes the screen, this view would then be removed while the screen leaves.
                    collapsable={false}
                    style={[styles.body(size), styles[display], pressed && !isBusy && styles[`${display}Pressed`]]}
                >
                    {icon ? (
                        <Icon name={icon} size={18} style={[styles.icon(display), isBusy && styles.hidden]} />
                    ) : null}
                    <Text
                        numberOfLines={display === 'default' ? scaledLines(1) : undefined}
                        style={[styles.title(size, display), isBusy && styles.hidden, props.textStyle]}
                    >
                        {title}
                    </Text>
                    {isBusy ? <Busy display={display} /> : null}
                </View>
            )}
        </Pressable>
    );
});

/** Lies over the title. The title is hidden but keeps its place, so that the button keeps its size. */
function Busy({ display }: { display: Display }) {
    // Read here and not in the button, so that the hook runs only while a spinner is shown.
    const { theme } = useUnistyles();
    return (
        <View style={styles.busy}>
            <Spinner label={null} color={titleColor(theme, display)} />
        </View>
    );
}

/**
 * Stands outside the styles because the spinner takes its colour as a prop, while title and icon
 * get the same colour through a style.
 */
function titleColor(theme: Theme, display: Display): string {
    return display === 'inverted' ? theme.colors.textSecondary : primaryColors(theme).tint;
}

const styles = StyleSheet.create((theme) => ({
    target: (size: keyof typeof SIZES) => ({
        alignSelf: 'stretch',
        justifyContent: 'center',
        borderRadius: SIZES[size].height / 2,
        overflow: 'visible',
        ...touchMargin(SIZES[size].touchMargin),
    }),
    disabled: { opacity: 0.5 },
    // The height is a minimum, so a title that wraps or is enlarged makes the button taller. The
    // display's style comes later in the list and overrides the padding: a small default button
    // needs 17 + 2 × 6 = 29 and stays at 32, while an inverted one needs 17 + 2 × 8 = 33 and grows
    // to that.
    body: (size: keyof typeof SIZES) => ({
        flexDirection: 'row',
        gap: 8,
        alignItems: 'center',
        justifyContent: 'center',
        minWidth: 64,
        minHeight: SIZES[size].height,
        paddingVertical: 6,
        paddingHorizontal: SIZES[size].padding,
        borderRadius: 9999,
    }),
    default: { backgroundColor: primaryColors(theme).background },
    defaultPressed: { backgroundColor: theme.dark ? '#D9D9D9' : '#333333' },
    inverted: { paddingVertical: 8, backgroundColor: 'transparent' },
    invertedPressed: { backgroundColor: theme.colors.surfacePressedOverlay },
    title: (size: keyof typeof SIZES, display: Display) => ({
        ...Typography.default(display === 'default' ? 'semiBold' : 'regular'),
        fontSize: SIZES[size].fontSize,
        lineHeight: SIZES[size].lineHeight,
        fontWeight: display === 'default' ? '600' : '500',
        flexShrink: 1,
        textAlign: 'center',
        includeFontPadding: false,
        color: titleColor(theme, display),
    }),
    icon: (display: Display) => ({ color: titleColor(theme, display) }),
    hidden: { opacity: 0 },
    busy: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
}));
