/*
 * Shows the work of a sub-agent through the tool calls among its child messages. The card lists
 * the latest ones and counts the earlier ones; the page shows what was asked and then goes through
 * the calls in steps of 50. Both draw a call as a TaskCall row, a label with a State sign at its
 * end. The sign depends on the state kept in the call and on whether the session still counts the
 * call as running.
 */
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { PiecewiseText } from '@/components/kit/PiecewiseText';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useIsCallRunning } from '@/sync/storage/hooks/sessionHooks';
import { t } from '@/text/t';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { fieldsOf } from '@/utils/values/fields';
import { CallLine } from '../card/CallLine';
import { Stepwise } from '../card/Stepwise';
import { InputSection, InputWhileAsking, ToolSectionView } from '../card/ToolSectionView';
import type { ToolFullViewProps, ToolViewProps } from '../card/toolViewProps';
import { nonEmptyText } from '../words/inputValues';
import { isAwaitingPermission } from '../words/isAwaitingPermission';
import { getToolActivityLabel } from '../words/toolLabels';
import { wasRefused } from '../words/wasRefused';
import { getTaskCalls, getTaskProgress } from './progressItems';

/** The last things that a sub-agent has done. */
export function TaskView({ tool, messages, metadata, sessionId }: ToolViewProps) {
    const { latest, earlier } = getTaskProgress(messages);
    // Until the sub-agent has made a call there is nothing to list, so the card falls back on the
    // input of the task.
    if (latest.length === 0) return <InputWhileAsking tool={tool} />;
    return (
        <ToolSectionView>
            {latest.map(({ id, tool: child }) => (
                <TaskCall key={id} tool={child} metadata={metadata} sessionId={sessionId} />
            ))}
            {earlier > 0 ? <Text style={styles.more}>{t('tools.taskView.moreTools', { count: earlier })}</Text> : null}
        </ToolSectionView>
    );
}

/** The page of a sub-agent's call: what it was asked, and all that it has done. */
export function TaskViewFull({ tool, messages, metadata, sessionId }: ToolFullViewProps) {
    const calls = getTaskCalls(messages);
    // This view is also chosen for unknown tools with child messages, so the input need not have a
    // prompt.
    const prompt = nonEmptyText(fieldsOf(tool.input).prompt);
    // The prompt stands alone only when no permission is being asked. During the question the
    // whole input is shown, so that whoever decides sees the other members too; it also stands in
    // where there is no prompt.
    return (
        <>
            {prompt && !isAwaitingPermission(tool) ? (
                <ToolSectionView title={t('toolView.input')}>
                    <PiecewiseText text={markTurningSigns(prompt)} style={styles.prompt} />
                </ToolSectionView>
            ) : (
                <InputSection input={tool.input} />
            )}
            {calls.length > 0 ? (
                <ToolSectionView>
                    <Stepwise items={calls} step={50}>
                        {({ tool: child }) => <TaskCall tool={child} metadata={metadata} sessionId={sessionId} />}
                    </Stepwise>
                </ToolSectionView>
            ) : null}
        </>
    );
}

function TaskCall({ tool, metadata, sessionId }: Pick<ToolFullViewProps, 'tool' | 'metadata' | 'sessionId'>) {
    return (
        <View style={styles.row}>
            <View style={styles.words}>
                <CallLine text={getToolActivityLabel(tool, metadata)} tool={tool} style={styles.label} />
            </View>
            <State tool={tool} sessionId={sessionId} />
        </View>
    );
}

function State({ tool, sessionId }: Pick<ToolFullViewProps, 'tool' | 'sessionId'>) {
    const { warning } = useUnistyles().theme.colors;
    // The hook has to stay above the returns below, since React needs the same hooks to run on
    // each render.
    const isRunning = useIsCallRunning(tool, sessionId);
    const { state } = tool;
    if (isRunning) return <Spinner label={t('tools.fullView.running')} color={warning} size={16} />;
    // The call is recorded as running, but the hook says that it no longer is. A spinner would be
    // wrong and no outcome is known, so the place stays empty.
    if (state === 'running') return null;
    // Asked before the outcome is judged, because a refused call would otherwise get the sign of a
    // completed or a failed one.
    if (wasRefused(tool)) return <Icon name="remove-circle-outline" size={16} style={styles.refused} />;
    // Running and refused calls have returned by now, so whatever is not completed is marked as an
    // error.
    const isDone = state === 'completed';
    return (
        <View accessible role="img" aria-label={t(isDone ? 'tools.fullView.completed' : 'tools.fullView.error')}>
            <Icon
                name={isDone ? 'checkmark-circle' : 'close-circle'}
                size={16}
                style={isDone ? styles.done : styles.failed}
            />
        </View>
    );
}

/**
 * `words` takes the free width of its row, which lines the signs up at the end of the rows
 * whatever the length of the labels.
 */
const styles = StyleSheet.create((theme) => ({
    prompt: { ...Typography.default(), fontSize: 14, lineHeight: 20, color: theme.colors.text },
    row: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingVertical: 3 },
    words: { flex: 1 },
    label: { ...Typography.mono(), fontSize: 13, lineHeight: 18, color: theme.colors.textSecondary },
    done: { color: theme.colors.success },
    refused: { color: theme.colors.textSecondary },
    failed: { color: theme.colors.textDestructive },
    more: {
        ...Typography.default('italic'),
        marginTop: 3,
        fontSize: 13,
        opacity: 0.7,
        color: theme.colors.textSecondary,
    },
}));
