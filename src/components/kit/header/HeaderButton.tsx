import { Pressable } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';
import { Icon, type IconName } from '../Icon';
import { Spinner } from '../Spinner';
import { Text } from '../Text';

interface HeaderButtonProps {
    /** The button's text. Next to an icon it is not shown, and only names the button for a screen reader. */
    label: string;
    icon?: IconName;
    destructive?: boolean;
    disabled?: boolean;
    /** Shows a spinner and takes no presses. */
    isBusy?: boolean;
    onPress: () => void;
}

/** An action at either end of a header. */
export function HeaderButton({
    label,
    icon,
    destructive,
    disabled = false,
    isBusy = false,
    onPress,
}: HeaderButtonProps) {
    const color = destructive && !disabled ? styles.destructive : styles.tint;
    const face = icon ? (
        <Icon name={icon} size={22} style={color} />
    ) : (
        <Text style={[styles.text, color]}>{label}</Text>
    );
    return (
        <Pressable
            role="button"
            aria-label={label}
            aria-busy={isBusy}
            disabled={disabled || isBusy}
            style={({ pressed }) => [styles.button, (disabled || pressed) && styles.dimmed]}
            onPress={() => onPress()}
        >
            {isBusy ? <Spinner label={null} /> : face}
        </Pressable>
    );
}

const styles = StyleSheet.create((theme) => ({
    button: { minWidth: 44, minHeight: 44, paddingHorizontal: 4, alignItems: 'center', justifyContent: 'center' },
    dimmed: { opacity: 0.5 },
    text: { ...Typography.default('semiBold'), fontSize: 16 },
    tint: { color: theme.colors.header.tint },
    destructive: { color: theme.colors.textDestructive },
}));
