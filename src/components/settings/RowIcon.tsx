/*
 * Draws the icon of a settings row at one size, in a colour chosen by its tone.
 */
import { StyleSheet } from 'react-native-unistyles';
import { Icon, type IconName } from '@/components/kit/Icon';

/**
 * Each tone needs a style of the same name below, because `styles[tone]` picks the colour.
 */
type Tone = 'accent' | 'quiet' | 'on' | 'off' | 'danger';

/** The icon before the title of a row in the settings. */
export function RowIcon({ name, tone = 'accent' }: { name: IconName; tone?: Tone }) {
    return <Icon name={name} size={26} style={styles[tone]} />;
}

const styles = StyleSheet.create(({ colors }) => ({
    accent: { color: colors.accent },
    quiet: { color: colors.textSecondary },
    on: { color: colors.status.connected },
    off: { color: colors.status.disconnected },
    danger: { color: colors.textDestructive },
}));
