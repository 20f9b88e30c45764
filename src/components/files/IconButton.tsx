/*
 * Draws a square button with a single icon, whose `label` is what a screen reader says in place of
 * visible text.
 */
import { Pressable, type PressableProps, type StyleProp, type ViewStyle } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon, type OcticonName } from '@/components/kit/Icon';

/**
 * Pressable also takes a function as its style. Here only a plain style is allowed, since it is
 * merged into an array after the button's own.
 */
interface IconButtonProps extends Omit<PressableProps, 'style'> {
    icon: OcticonName;
    label: string;
    style?: StyleProp<ViewStyle>;
}

/** A quiet button of the sidebar and its side chats. */
export function IconButton({ icon, label, style, ...rest }: IconButtonProps) {
    return (
        <Pressable role="button" aria-label={label} style={[styles.button, style]} {...rest}>
            <Icon font="Octicons" name={icon} size={14} style={styles.icon} />
        </Pressable>
    );
}

const styles = StyleSheet.create((theme) => ({
    button: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: 10 },
    icon: { color: theme.colors.textSecondary },
}));
