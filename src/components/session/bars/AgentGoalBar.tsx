/*
 * Shows the current goal of an agent in one row, with a button for each action that is possible.
 * The bar keeps no progress of its own: a press is passed to `onAction`, and the owner reports
 * back through `inFlightAction` which action is running. Stopping and clearing go through
 * `whenMeant` first, while editing is passed on directly.
 */
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useDecision } from '@/components/kit/decision/useDecision';
import { Icon } from '@/components/kit/Icon';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import type { ActiveAgentGoal, AgentGoalAction } from '@/sync/sessions/agentProgress';
import { t } from '@/text/t';
import { barStyles, LONGEST_LINE } from './barStyles';

/**
 * The order here is the order of the buttons. Each `action` is also the key looked up in
 * `goal.capabilities`, so a goal without capabilities shows no buttons.
 */
const ACTIONS = [
    { action: 'edit', icon: 'create-outline', label: 'components.agentGoalBar.editGoal' },
    { action: 'stop', icon: 'pause-outline', label: 'components.agentGoalBar.stopGoal' },
    { action: 'clear', icon: 'trash-outline', label: 'components.agentGoalBar.clearGoal' },
] as const;

interface Props {
    goal: ActiveAgentGoal;
    /**
     * Without a handler all buttons are left out, not merely disabled.
     */
    onAction?: (action: AgentGoalAction) => void;
    /**
     * The matching button is disabled, dimmed and shows a spinner; the others can still be
     * pressed. Null means that nothing is running.
     */
    inFlightAction: AgentGoalAction | null;
}

export function AgentGoalBar({ goal, onAction, inFlightAction }: Props) {
    // Also limits the accessibility label, which `numberOfLines` would not shorten.
    const text = goal.text.slice(0, LONGEST_LINE);
    // Gets the full text, not the cut one, so goals that differ only after the cut still count as
    // different values.
    const { whenMeant } = useDecision(goal.text);
    return (
        <View style={[barStyles.panel, barStyles.row, styles.bar]}>
            <Icon name="locate-outline" size={18} style={barStyles.quiet} />
            <View
                accessible
                role="group"
                aria-label={t('components.agentGoalBar.accessibilityLabel', { goal: text })}
                style={barStyles.wide}
            >
                <Text numberOfLines={1} style={barStyles.small}>
                    {t('components.agentGoalBar.currentGoal')}
                </Text>
                <Text numberOfLines={1} style={barStyles.title}>
                    {text}
                </Text>
            </View>
            <View style={styles.actions}>
                {ACTIONS.filter(({ action }) => onAction && goal.capabilities?.[action]).map(
                    ({ action, icon, label }) => (
                        <Pressable
                            key={action}
                            role="button"
                            aria-label={t(label)}
                            disabled={action === inFlightAction}
                            style={({ pressed }) => [
                                styles.reach,
                                (pressed || action === inFlightAction) && styles.dimmed,
                            ]}
                            // Editing asks for the new text first.
                            onPress={action === 'edit' ? () => onAction?.(action) : whenMeant(() => onAction?.(action))}
                        >
                            <View style={styles.disc}>
                                {action === inFlightAction ? <Spinner label={null} /> : <Icon name={icon} size={16} />}
                            </View>
                        </Pressable>
                    ),
                )}
            </View>
        </View>
    );
}

/**
 * The touch area is larger than the visible disc: 30 + 2 * 8 = 46. With the bar's padding of 4
 * above and below, that makes the 54 of `minHeight`, so the bar keeps its height when no button is
 * shown.
 */
const styles = StyleSheet.create((theme) => ({
    bar: { minHeight: 54, paddingVertical: 4, paddingRight: 4 },
    actions: { flexDirection: 'row' },
    reach: { padding: 8 },
    dimmed: { opacity: 0.5 },
    disc: {
        width: 30,
        height: 30,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: 15,
        backgroundColor: theme.colors.surfaceHighest,
    },
}));
