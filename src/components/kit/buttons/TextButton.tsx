/*
 * Shows a word, with an icon before it if one is given, as a button without a background. It keeps
 * no state: presses go straight to the caller, who also says whether the button is disabled or
 * expanded.
 */
import { type GestureResponderEvent, Pressable } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';
import { Icon, type IconName } from '../Icon';
import { Text } from '../Text';

interface TextButtonProps {
    title: string;
    icon?: IconName;
    /** For a button that shows and hides something. */
    isExpanded?: boolean;
    disabled?: boolean;
    onPress: (press: GestureResponderEvent) => void;
}

/** The quietest way to offer something: a word that can be pressed. */
export function TextButton({ title, icon, isExpanded, disabled, onPress }: TextButtonProps) {
    // Being pressed and being disabled look alike: the whole target fades, icon and title
    // together.
    return (
        <Pressable
            role="button"
            aria-expanded={isExpanded}
            disabled={disabled}
            style={({ pressed }) => [styles.target, (pressed || disabled) && styles.dimmed]}
            onPress={onPress}
        >
            {icon ? <Icon name={icon} size={18} style={styles.text} /> : null}
            <Text style={[styles.text, styles.title]}>{title}</Text>
        </Pressable>
    );
}

/**
 * `text` holds only the colour, so that the icon can share it with the title. `alignSelf` keeps
 * the target as wide as its content plus the padding, even in a column that stretches its
 * children.
 */
const styles = StyleSheet.create((theme) => ({
    target: {
        flexDirection: 'row',
        alignItems: 'center',
        justifyContent: 'center',
        alignSelf: 'center',
        gap: 6,
        minHeight: 44,
        paddingHorizontal: 16,
    },
    dimmed: { opacity: 0.5 },
    text: { color: theme.colors.textSecondary },
    title: { ...Typography.default('semiBold'), fontSize: 15, lineHeight: 20, textAlign: 'center' },
}));
