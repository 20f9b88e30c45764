/*
 * Building blocks for the steps of a spoken command: a panel that wraps its content in the dock's
 * centered width, a button, and a few text styles. The button takes its colours from the theme and
 * its `look`. Neither component keeps state, so what a button shows and whether it can be pressed
 * follow from its props.
 */
import type { ReactNode } from 'react';
import {
    type GestureResponderEvent,
    Pressable,
    type StyleProp,
    View,
    type ViewProps,
    type ViewStyle,
} from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { primaryColors } from '@/components/kit/buttons/primaryColors';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { CenteredInputWidth } from '@/components/session/dock/CenteredInputWidth';
import { Typography } from '@/constants/Typography';

/** The raised surface on which each step of a spoken command stands above the composer. */
export function VoicePanel({ style, ...rest }: ViewProps) {
    // The children arrive through `rest`. The caller's `style` comes after the panel's own and so
    // wins where both set a value.
    return (
        <CenteredInputWidth horizontalPadding={12}>
            <View {...rest} style={[styles.panel, style]} />
        </CenteredInputWidth>
    );
}

interface ButtonProps {
    look: 'primary' | 'plain' | 'destructive' | 'link';
    label: string;
    /** A smaller line below the label. */
    hint?: string;
    /**
     * Blocks the press and dims the button, whereas `isNew` only blocks it.
     */
    disabled?: boolean;
    /** The button has only just appeared: it takes no press yet, but looks as if it did. */
    isNew?: boolean;
    /** Shows a spinner. Only for a button without a hint, since a screen reader then reads nothing but the label. */
    isBusy?: boolean;
    style?: StyleProp<ViewStyle>;
    onPress: (press: GestureResponderEvent) => void;
}

/**
 * Passing `isBusy` at all, even as false, makes `label` the accessible name, because the spinner
 * that replaces the text has no label of its own. Leave it undefined for a button with a hint, so
 * that both lines can be read. The caller's `style` is applied last and can override the look.
 */
export function VoiceButton({
    look,
    label,
    hint,
    disabled = false,
    isNew = false,
    isBusy,
    style,
    onPress,
}: ButtonProps): ReactNode {
    const { theme } = useUnistyles();
    const { colors } = theme;
    const { background, tint } = primaryColors(theme);
    // Label and spinner share this colour, and the destructive look also draws its border in it.
    const color = {
        primary: tint,
        plain: colors.textSecondary,
        destructive: colors.textDestructive,
        link: colors.text,
    }[look];
    // Opacity when disabled, then when pressed: a disabled primary button shows at 0.6, a pressed
    // plain one at 0.7. Disabled wins if both hold.
    const [idle, down] = look === 'primary' ? [0.6, 0.8] : [0.4, 0.7];
    return (
        <Pressable
            role="button"
            aria-label={isBusy === undefined ? undefined : label}
            aria-busy={isBusy}
            disabled={disabled || isNew}
            style={({ pressed }) => [
                styles.button,
                look === 'primary' && { backgroundColor: background, borderColor: colors.glass.border },
                look === 'destructive' && { borderColor: color },
                (disabled || pressed) && { opacity: disabled ? idle : down },
                style,
            ]}
            onPress={onPress}
        >
            {isBusy ? <Spinner label={null} color={color} /> : <Text style={[styles.label, { color }]}>{label}</Text>}
            {hint ? <Text style={styles.hint}>{hint}</Text> : null}
        </Pressable>
    );
}

export const voiceStyles = StyleSheet.create((theme) => ({
    small: { fontSize: 13, color: theme.colors.textSecondary },
    warning: { ...Typography.default('semiBold'), color: theme.colors.textDestructive },
    digits: { fontVariant: ['tabular-nums'] },
}));

/**
 * Each button has a border, transparent by default, so looks that colour it keep the same size as
 * those that do not.
 */
const styles = StyleSheet.create((theme) => ({
    panel: { marginBottom: 8, paddingHorizontal: 14, borderRadius: 12, backgroundColor: theme.colors.surfaceHighest },
    button: {
        alignItems: 'center',
        justifyContent: 'center',
        minHeight: 44,
        paddingHorizontal: 12,
        borderRadius: 10,
        borderWidth: 1,
        borderColor: 'transparent',
    },
    label: { ...Typography.default('semiBold'), fontSize: 15, textAlign: 'center' },
    hint: { fontSize: 12, textAlign: 'center', color: theme.colors.textSecondary },
}));
