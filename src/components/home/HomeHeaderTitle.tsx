/*
 * Draws a one-line title with a smaller line hanging beneath it. A subtitle fills that line when
 * there is one; otherwise the socket's status does, in the theme's colour for that status. The
 * lower line is positioned outside the normal layout, so a status that comes or goes leaves the
 * height of the box as it was.
 */
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { StatusDot } from '@/components/kit/StatusDot';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useSocketStatus } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { shouldShowHomeConnectionStatus } from './shouldShowHomeConnectionStatus';

interface Props {
    title: string;
    /** Shown below the title, in place of the connection's state. */
    subtitle?: string;
}

/**
 * A title with room for one line below it: the subtitle, or else the connection's state until the app is connected. The
 * title does not move when that line appears.
 */
export function HomeHeaderTitle({ title, subtitle }: Props) {
    return (
        <View style={styles.box}>
            <Text role="heading" numberOfLines={1} style={styles.title}>
                {title}
            </Text>
            <View style={styles.slot}>
                {subtitle ? (
                    <Text numberOfLines={1} ellipsizeMode="middle" style={styles.subtitle}>
                        {subtitle}
                    </Text>
                ) : (
                    <ConnectionState />
                )}
            </View>
        </View>
    );
}

/**
 * Rendered only without a subtitle, and an empty subtitle counts as none. Both hooks stand before
 * the early return, as React needs the same hooks in the same order at each render.
 */
function ConnectionState() {
    const { status } = useSocketStatus();
    const color = useUnistyles().theme.colors.status[status];
    if (!shouldShowHomeConnectionStatus(status)) return null;
    return (
        <View style={styles.state}>
            <StatusDot color={color} isPulsing={status === 'connecting'} />
            <Text numberOfLines={1} style={[styles.subtitle, { color }]}>
                {t(`status.${status}`)}
            </Text>
        </View>
    );
}

/**
 * The slot hangs from the bottom edge of the box. With a title line of 20 at the default text
 * size, it starts 20 - 2 = 18 below the top. The box takes no touches itself, so it does not block
 * what lies beneath it.
 */
const styles = StyleSheet.create((theme) => ({
    box: { width: '100%', alignItems: 'center', pointerEvents: 'none' },
    title: {
        ...Typography.default('semiBold'),
        maxWidth: '100%',
        fontSize: 16,
        lineHeight: 20,
        textAlign: 'center',
        color: theme.colors.header.tint,
    },
    slot: {
        position: 'absolute',
        top: '100%',
        right: 0,
        left: 0,
        minHeight: 16,
        marginTop: -2,
        alignItems: 'center',
    },
    state: { flexDirection: 'row', alignItems: 'center', gap: 4 },
    subtitle: { fontSize: 11, lineHeight: 16, fontWeight: '500', color: theme.colors.textSecondary },
}));
