/*
 * Draws a boxed warning with an icon while `controlledByUser` is true, and nothing otherwise.
 * `ListRow` puts it into the row at the newest end, whose item carries the flag, so the note
 * scrolls with the transcript.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { layout } from '@/components/kit/dimensions/layout';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';

const CONTROLLED = 'Permissions shown in terminal only. Reset or send a message to control from app.';

/** A note below the newest entry, shown while somebody works in the session's terminal. */
export const ChatFooter = memo(({ controlledByUser }: { controlledByUser: boolean }) =>
    controlledByUser ? (
        <View style={styles.strip}>
            <View style={styles.box}>
                <Icon name="information-circle" size={16} style={styles.icon} />
                <Text style={styles.text}>{CONTROLLED}</Text>
            </View>
        </View>
    ) : null,
);

/**
 * The strip centres itself and grows no wider than the layout's maximum. `flexShrink` lets the
 * long sentence wrap beside the icon, where it would otherwise run out of the box.
 */
const styles = StyleSheet.create((theme) => ({
    strip: { alignSelf: 'center', maxWidth: layout.maxWidth, paddingHorizontal: 16, paddingTop: 8 },
    box: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 8,
        paddingHorizontal: 12,
        paddingVertical: 8,
        borderRadius: 12,
        backgroundColor: theme.colors.box.warning.background,
    },
    icon: { color: theme.colors.box.warning.text },
    text: { flexShrink: 1, fontSize: 12, lineHeight: 16, color: theme.colors.box.warning.text },
}));
