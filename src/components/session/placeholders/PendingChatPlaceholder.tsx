/*
 * Stands in for the transcript of a chat that has no session of its own to show yet. A shimmering
 * label says that the chat is starting. Below it are the queued messages or, as long as there are
 * none, the folder of the anchor session.
 */
import { View } from 'react-native';
import { useUnistyles } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { ShimmerText } from '@/components/kit/motion/ShimmerText';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import type { PendingChat } from '@/sync/newSession/pendingChats';
import { useSession } from '@/sync/storage/hooks/sessionHooks';
import { t } from '@/text/t';
import { formatPathRelativeToHome } from '@/utils/paths/homePath';
import { placeholderStyles as styles } from './placeholderStyles';

/**
 * Kept outside the themed styles because ShimmerText takes its two colors as props.
 */
const label = { ...Typography.default('semiBold'), fontSize: 18, lineHeight: 24, textAlign: 'center' } as const;

/** Shown while the computer starts a chat: the messages that were sent to it so far, or else where it will run. */
export function PendingChatPlaceholder({ pending }: { pending: PendingChat }) {
    const { colors } = useUnistyles().theme;
    // The anchor session may be unknown or lack metadata; the place is then an empty string.
    const anchor = useSession(pending.anchorSessionId)?.metadata;
    const hasQueue = pending.queued.length > 0;
    const place = anchor?.path ? formatPathRelativeToHome(anchor.path, anchor.homeDir) : '';
    // Queued messages replace the place and are separated by a blank line. They get up to six
    // lines, the place only one. If both are empty, no text is rendered at all.
    const detail = hasQueue ? pending.queued.join('\n\n') : place;
    return (
        <View style={styles.column}>
            <Icon name="chatbubbles-outline" size={64} style={styles.icon} />
            <View style={styles.narrow}>
                <ShimmerText
                    text={t('session.startingChat')}
                    baseColor={colors.textSecondary}
                    highlightColor={colors.text}
                    style={label}
                />
            </View>
            {detail ? (
                <Text numberOfLines={scaledLines(hasQueue ? 6 : 1)} style={styles.line}>
                    {detail}
                </Text>
            ) : null}
        </View>
    );
}
