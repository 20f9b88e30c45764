import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { t } from '@/text/t';
import { CallLine } from '../card/CallLine';
import { InputWhileAsking, ToolSectionView } from '../card/ToolSectionView';
import type { ToolViewProps } from '../card/toolViewProps';
import { getToolActivityLabel } from '../words/toolLabels';
import { getTaskProgress } from './progressItems';

/** What a sub-agent has done last. */
export function TaskView({ tool, messages }: ToolViewProps) {
    const { latest, earlier } = getTaskProgress(messages);
    if (latest.length === 0) return <InputWhileAsking tool={tool} />;
    return (
        <ToolSectionView>
            {latest.map(({ id, tool: child }) => (
                <View key={id} style={styles.row}>
                    <View style={styles.words}>
                        <CallLine text={getToolActivityLabel(child)} tool={child} style={styles.label} />
                    </View>
                    <State state={child.state} />
                </View>
            ))}
            {earlier > 0 ? <Text style={styles.more}>{t('tools.taskView.moreTools', { count: earlier })}</Text> : null}
        </ToolSectionView>
    );
}

function State({ state }: Pick<ToolCall, 'state'>) {
    const { warning } = useUnistyles().theme.colors;
    if (state === 'running') return <Spinner label={t('tools.fullView.running')} color={warning} size={16} />;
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

const styles = StyleSheet.create((theme) => ({
    row: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingVertical: 3 },
    words: { flex: 1 },
    label: { ...Typography.mono(), fontSize: 13, lineHeight: 18, color: theme.colors.textSecondary },
    done: { color: theme.colors.success },
    failed: { color: theme.colors.textDestructive },
    more: {
        ...Typography.default('italic'),
        marginTop: 3,
        fontSize: 13,
        opacity: 0.7,
        color: theme.colors.textSecondary,
    },
}));
