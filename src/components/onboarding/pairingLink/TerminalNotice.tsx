/*
 * Draws one centred notice, an icon above a title and a text, and `isFailure` switches both the
 * icon and the title to their failure look.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon, type IconName } from '@/components/kit/Icon';
import { PageBody, PageTitle } from '../pageText';

interface TerminalNoticeProps {
    icon: IconName;
    title: string;
    text: string;
    /**
     * Left out, it counts as false. The body text looks the same either way, so the text itself
     * has to say what went wrong.
     */
    isFailure?: boolean;
}

/** Says what a screen is about. To be put into a card. */
export function TerminalNotice({ icon, title, text, isFailure = false }: TerminalNoticeProps) {
    return (
        <View style={styles.notice}>
            <Icon name={icon} size={48} style={isFailure ? styles.failure : styles.icon} />
            <PageTitle isCentered isFailure={isFailure}>
                {title}
            </PageTitle>
            <PageBody isCentered>{text}</PageBody>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    notice: { alignItems: 'center', gap: 12, paddingVertical: 20, paddingHorizontal: 24 },
    icon: { color: theme.colors.textSecondary },
    failure: { color: theme.colors.textDestructive },
}));
