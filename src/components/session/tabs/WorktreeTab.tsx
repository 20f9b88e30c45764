/*
 * Draws one tab of the strip: a name that shimmers while work goes on, and a dot if the session
 * wants attention. It holds no state of its own. The parent decides what is selected and gets the
 * tab's id back with each callback, so the same handlers can serve all tabs. A press selects, a
 * long press opens the session's actions, and the measured layout goes up so that the parent can
 * scroll to the tab.
 */
import { memo } from 'react';
import { type LayoutChangeEvent, Pressable, View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { ShimmerText } from '@/components/kit/motion/ShimmerText';
import { StatusDot } from '@/components/kit/StatusDot';
import { Text } from '@/components/kit/Text';
import { useSessionActionAlert } from '@/components/sessionActions/useSessionQuickActions';
import { Typography } from '@/constants/Typography';
import { describeAttention } from '@/sync/sessions/attention';
import type { SessionState } from '@/sync/sessions/sessionState';
import { waitsForUser } from '@/sync/sessions/sessionState';

interface Props {
    id: string;
    name: string;
    /** "starting" for a chat that has no session yet. */
    state: SessionState | 'starting';
    hasUnread?: boolean;
    isSelected: boolean;
    onSelect: (id: string) => void;
    /**
     * Called with the tab's id when its session is about to be archived from the long-press
     * actions, so that the parent can move the screen elsewhere.
     */
    onBeforeArchive: (id: string) => void;
    onLayout: (id: string, event: LayoutChangeEvent) => void;
}

export const WorktreeTab = memo(
    ({ id, name, state, hasUnread, isSelected, onSelect, onBeforeArchive, onLayout }: Props) => {
        const { colors } = useUnistyles().theme;
        const showActions = useSessionActionAlert(id, { onBeforeArchive: () => onBeforeArchive(id) });
        // Shared by the shimmering and the plain name, so that the letters keep their size and
        // weight when the state changes. `flexShrink` lets a long name give way to the dot within
        // the tab's 200 points.
        const label = { ...Typography.default(isSelected ? 'semiBold' : 'regular'), fontSize: 14, flexShrink: 1 };
        // "starting" has to be ruled out first, since it is no `SessionState` and `waitsForUser`
        // takes nothing else.
        const waits = state !== 'starting' && waitsForUser(state);
        // Waiting marks even the selected tab, but unread content only one that is not selected.
        const isMarked = waits || (hasUnread && !isSelected);
        // The one value behind both the dot and the spoken label, so neither appears without the
        // other. For example, an unread, unselected session that does not wait gets a steady blue
        // dot if `describeAttention` has words for it. One that waits gets a pulsing orange dot.
        const attention = isMarked && state !== 'starting' ? describeAttention(state) : null;
        return (
            <Pressable
                role="tab"
                aria-label={attention ? `${name}, ${attention}` : name}
                aria-selected={isSelected}
                aria-busy={state === 'starting'}
                style={({ pressed }) => [styles.reach, pressed && !isSelected && styles.pressed]}
                onLayout={(event) => onLayout(id, event)}
                onPress={() => onSelect(id)}
                onLongPress={showActions}
            >
                <View style={[styles.tab, isSelected && styles.selected]}>
                    {state === 'thinking' || state === 'starting' ? (
                        <View style={styles.shimmer}>
                            <ShimmerText
                                text={name}
                                baseColor={colors.textSecondary}
                                highlightColor={colors.header.tint}
                                style={label}
                            />
                        </View>
                    ) : (
                        <Text
                            numberOfLines={1}
                            style={[label, { color: isSelected ? colors.header.tint : colors.textSecondary }]}
                        >
                            {name}
                        </Text>
                    )}
                    {attention ? <StatusDot color={waits ? '#FF9500' : '#007AFF'} size={7} isPulsing={waits} /> : null}
                </View>
            </Pressable>
        );
    },
);

const styles = StyleSheet.create((theme) => ({
    // Not only the tab, but the whole height of the pill around it takes touches.
    reach: { justifyContent: 'center', _web: { outlineOffset: -2 } },
    pressed: { opacity: 0.55 },
    tab: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 6,
        minWidth: 44,
        maxWidth: 200,
        height: 32,
        paddingHorizontal: 12,
        borderRadius: 16,
    },
    shimmer: { flexShrink: 1 },
    selected: { backgroundColor: theme.colors.surfaceHighest },
}));
