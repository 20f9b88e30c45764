import type { ReactNode } from 'react';
import { Pressable, type PressableProps } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon, type IconName } from '@/components/kit/Icon';
import { StartCutText } from '@/components/kit/StartCutText';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { spokenValue } from '@/platform/screen/spokenValue';

interface Props extends Pick<PressableProps, 'disabled' | 'aria-expanded'> {
    /** The button's name for a screen reader. */
    label: string;
    icon: IconName;
    showsLabel?: boolean;
    /** Shown beside the icon. If the row is too narrow, this text is cut before any other button gets smaller. */
    value?: string;
    isHighlighted?: boolean;
    /** Shown in place of the icon. */
    children?: ReactNode;
    onPress: () => void;
}

/** A quiet button around the field: small to the eye, and still large enough for a finger. */
export function SmallButton({ label, icon, showsLabel, value, isHighlighted, children, onPress, ...rest }: Props) {
    return (
        <Pressable
            {...rest}
            role="button"
            {...spokenValue(label, value)}
            style={({ pressed }) => [styles.button, value !== undefined && styles.yielding, pressed && styles.pressed]}
            onPress={() => onPress()}
        >
            {children ?? <Icon name={icon} size={18} style={isHighlighted ? styles.highlighted : styles.icon} />}
            {value ? (
                <Text numberOfLines={1} style={styles.label}>
                    {value}
                </Text>
            ) : null}
            {showsLabel && !value ? (
                // The name of a computer or a worktree, whose end may be all that tells which one it is.
                <StartCutText ellipsizeMode="middle" style={styles.label}>
                    {label}
                </StartCutText>
            ) : null}
        </Pressable>
    );
}

const styles = StyleSheet.create((theme) => ({
    button: {
        flexDirection: 'row',
        flexShrink: 1,
        alignItems: 'center',
        justifyContent: 'center',
        minWidth: 44,
        height: 44,
        gap: 6,
        paddingHorizontal: 8,
        _web: { outlineOffset: -2 },
    },
    yielding: { flexShrink: 1000 },
    pressed: { opacity: 0.7 },
    icon: { color: theme.colors.button.secondary.tint },
    highlighted: { color: theme.colors.radio.active },
    label: { ...Typography.default('semiBold'), flexShrink: 1, fontSize: 13, color: theme.colors.textSecondary },
}));
