/*
 * Draws a button that flips the account setting for hiding inactive sessions. It keeps no state of
 * its own: a press writes the opposite value, and the new value read from the setting changes the
 * label and the selected state.
 */
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { selectedButton } from '@/components/kit/buttons/selectedButton';
import { Text } from '@/components/kit/Text';
import { useSettingMutable } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';

/** Shows and hides the archived sessions, in every list of the account. */
export function ArchiveToggle({ hasLines = true }: { hasLines?: boolean }) {
    // The setting says hidden, while the button counts as selected when the archive is shown,
    // hence the negation below. The label names what a press will do: if hidden is true, it offers
    // to show.
    const [isHidden, setHidden] = useSettingMutable('hideInactiveSessions');
    // One element serves on both sides of the label.
    const line = hasLines ? <View style={styles.line} /> : null;
    return (
        <Pressable
            role="button"
            {...selectedButton(!isHidden)}
            style={({ pressed }) => [styles.toggle, pressed && styles.pressed]}
            onPress={() => setHidden(!isHidden)}
        >
            {line}
            <Text style={styles.label}>{t(isHidden ? 'sidebar.showArchived' : 'sidebar.hideArchived')}</Text>
            {line}
        </Pressable>
    );
}

const styles = StyleSheet.create((theme) => ({
    toggle: {
        flexDirection: 'row',
        alignItems: 'center',
        justifyContent: 'center',
        gap: 12,
        minHeight: 44,
        marginVertical: 8,
        paddingHorizontal: 16,
    },
    pressed: { opacity: 0.5 },
    line: { flex: 1, height: StyleSheet.hairlineWidth, backgroundColor: theme.colors.divider },
    label: { fontSize: 14, lineHeight: 20, color: theme.colors.textSecondary },
}));
