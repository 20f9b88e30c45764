/*
 * Lists the to-dos of a call in steps of 50, each with a box and a colour for its status, and
 * falls back on the input when there are none.
 */
import { StyleSheet } from 'react-native-unistyles';
import { PiecewiseText } from '@/components/kit/PiecewiseText';
import { Typography } from '@/constants/Typography';
import { Stepwise } from '../card/Stepwise';
import { InputWhileAsking, ToolSectionView } from '../card/ToolSectionView';
import type { ToolViewProps } from '../card/toolViewProps';
import { getShownTodos } from './progressItems';

export function TodoView({ tool }: ToolViewProps) {
    const todos = getShownTodos(tool);
    if (todos.length === 0) return <InputWhileAsking tool={tool} />;
    // The ticked box is for completed entries alone. One in progress has the same empty box as a
    // pending one and differs from it by colour.
    return (
        <ToolSectionView>
            <Stepwise items={todos} step={50}>
                {({ status, content }) => (
                    <PiecewiseText
                        text={`${status === 'completed' ? '☑' : '☐'} ${content}`}
                        style={[styles.todo, styles[status]]}
                    />
                )}
            </Stepwise>
        </ToolSectionView>
    );
}

/**
 * `completed`, `in_progress` and `pending` are looked up by an entry's status, so renaming one
 * here would leave its entries without their colour.
 */
const styles = StyleSheet.create((theme) => ({
    todo: { ...Typography.default(), paddingVertical: 2, fontSize: 14, lineHeight: 20 },
    // The plain green of success is too pale to be read on a light card.
    completed: { color: theme.colors.diff.markerAdded, textDecorationLine: 'line-through' },
    in_progress: { color: theme.colors.accent },
    pending: { color: theme.colors.agentEventText },
}));
