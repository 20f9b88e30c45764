/*
 * Draws the pressable line that opens or closes a group of agent work. It holds no state: the
 * parent passes `expanded` and changes it through `onToggle`. The leading header tells how long
 * the work took, while the trailing one offers to hide the group.
 */
import { memo } from 'react';
import { Pressable } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { layout } from '@/components/kit/dimensions/layout';
import { Icon } from '@/components/kit/Icon';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { t } from '@/text/t';
import { formatWorkDuration } from './formatWorkDuration';
import type { AgentWorkGroupItem } from './groupMessages';

interface Props {
    group: AgentWorkGroupItem;
    expanded: boolean;
    /** An open group has a second header at its end, so that one need not scroll back to close it. */
    placement: 'leading' | 'trailing';
    onToggle: () => void;
}

/**
 * `memo` compares props by identity, so an `onToggle` that is created anew at each render makes
 * the header render again.
 */
export const AgentWorkGroupHeader = memo(({ group, expanded, placement, onToggle }: Props) => {
    const isTrailing = placement === 'trailing';
    // The one label is both shown and read aloud, so the two cannot drift apart. A group that runs
    // from 10,000 to 75,000 ms passes "1m5s" as its duration.
    const label = isTrailing
        ? t('toolGroup.hide')
        : t('toolGroup.workedFor', { duration: formatWorkDuration(group.completedAt - group.startedAt) });
    return (
        <Pressable
            role="button"
            aria-label={label}
            aria-expanded={expanded}
            style={({ pressed }) => [styles.row, pressed && styles.pressed]}
            onPress={onToggle}
        >
            <Text numberOfLines={scaledLines(1)} style={styles.label}>
                {label}
            </Text>
            <Icon name={isTrailing || expanded ? 'chevron-up' : 'chevron-forward'} size={13} style={styles.icon} />
        </Pressable>
    );
});

/**
 * `minHeight` rather than a fixed height lets the row grow when large system fonts need more room.
 */
const styles = StyleSheet.create((theme) => ({
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        alignSelf: 'center',
        gap: 4,
        width: '100%',
        maxWidth: layout.maxWidth,
        minHeight: 44,
        paddingHorizontal: 16,
        paddingVertical: 8,
    },
    pressed: { opacity: 0.6 },
    label: { flexShrink: 1, fontSize: 13, lineHeight: 20, color: theme.colors.textSecondary },
    icon: { color: theme.colors.textSecondary },
}));
