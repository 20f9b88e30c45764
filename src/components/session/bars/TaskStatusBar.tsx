/*
 * Shows how an agent's task stands: a label, an optional note and, while the task runs, a progress
 * track. The state alone decides the label, the tone and whether the spinner turns. The tone then
 * picks one colour, which label and spinner share and which the border takes over when something
 * is wrong.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { LiveRegion } from '@/components/kit/LiveRegion';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { isTerminalTaskState, taskStatusLabelKey, taskStatusTone } from '@/sync/sessions/agentProgress';
import { t } from '@/text/t';
import type { TaskStatus } from '@/wire/taskStatus';
import { barStyles, LONGEST_LINE } from './barStyles';

export const TaskStatusBar = memo(({ taskStatus: { state, progress, note: told } }: { taskStatus: TaskStatus }) => {
    const { colors } = useUnistyles().theme;
    const tone = taskStatusTone(state);
    // The table is indexed at once by the tone, so a new tone needs a colour here. The warning
    // colour is fixed and stays the same in both themes.
    const color = {
        default: colors.textSecondary,
        success: colors.success,
        error: colors.textDestructive,
        warning: '#FF9500',
    }[tone];
    const label = t(taskStatusLabelKey(state));
    // Cut before it is used, so the spoken label is bounded as well as the visible line. A missing
    // or empty note also drops the separator from the spoken label.
    const note = told?.slice(0, LONGEST_LINE);
    // Progress is clamped before it becomes a width: 0.426 gives 43%, and 1.7 gives 100% instead
    // of a fill wider than its track. A progress of 0 still shows the empty track, because only
    // undefined hides it.
    return (
        <LiveRegion
            accessible
            role="status"
            aria-label={note ? `${label} · ${note}` : label}
            style={[barStyles.panel, (tone === 'error' || tone === 'warning') && { borderColor: color }]}
        >
            <View style={barStyles.row}>
                {isTerminalTaskState(state) ? null : <Spinner label={null} color={color} />}
                <Text style={[styles.label, { color }]}>{label}</Text>
                {note ? (
                    <Text numberOfLines={1} style={[barStyles.small, barStyles.wide]}>
                        {note}
                    </Text>
                ) : null}
            </View>
            {state === 'running' && progress !== undefined ? (
                <View style={styles.track}>
                    <View
                        style={[styles.fill, { width: `${Math.round(Math.min(1, Math.max(0, progress)) * 100)}%` }]}
                    />
                </View>
            ) : null}
        </LiveRegion>
    );
});

const styles = StyleSheet.create((theme) => ({
    // Takes no colour from the theme. In a browser, equal styles share one class, and another text with this class
    // would keep the colour of this label when the theme changes.
    label: { ...Typography.default('semiBold'), fontSize: 14 },
    track: { height: 3, marginTop: 8, overflow: 'hidden', borderRadius: 1.5, backgroundColor: theme.colors.divider },
    // In the dark theme the colour of the buttons is as dark as the track.
    fill: { height: 3, backgroundColor: theme.dark ? theme.colors.text : theme.colors.button.primary.background },
}));
