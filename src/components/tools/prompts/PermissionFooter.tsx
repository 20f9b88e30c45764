import { useRef } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useDecision } from '@/components/kit/decision/useDecision';
import { useIsTablet } from '@/components/kit/dimensions/useLayoutDimensions';
import { offersPermissionMode } from '@/sync/agents/modeOptions';
import type { ToolPermission } from '@/sync/transcript/messageTypes';
import type { Metadata } from '@/wire/metadata';
import { AnswerNote } from './AnswerNote';
import { AnswersFrame } from './AnswersFrame';
import { PermissionActionButton } from './PermissionActionButton';
import { getGivenAnswers, getPermissionAnswers } from './permissionAnswers';
import { usePermissionAnswer } from './usePermissionAnswer';

interface Props {
    permission: ToolPermission;
    sessionId: string;
    toolName: string;
    toolInput: unknown;
    metadata: Metadata | null;
    /** False if nothing shows what would be allowed: then the request can only be refused. */
    canAllow?: boolean;
    onMeasured?: (answersHeight: number) => void;
}

/** The answers to a permission request. Once it is decided they stay, as the record of which was given. */
export function PermissionFooter(props: Props) {
    const { permission, sessionId, toolName, toolInput, metadata, canAllow = true, onMeasured } = props;
    const { given: sent, inFlight, send } = usePermissionAnswer(sessionId, permission.id);
    const { whenMeant, noteMove } = useDecision(`${permission.id} ${permission.askedAt}`);
    // In a lower window the answers may move beside each other. A press that was aimed at their old places must not
    // count.
    const height = useRef(0);
    const measured = (next: number) => {
        if (height.current !== 0 && next !== height.current) noteMove();
        height.current = next;
        onMeasured?.(next);
    };
    const isTablet = useIsTablet();
    const offersMode = (mode: string) => offersPermissionMode(metadata, mode);
    const request = { toolName, toolInput, flavor: metadata?.flavor, offersMode };
    const answers = getPermissionAnswers(request).filter(({ sent: { approved } }) => canAllow || !approved);
    const given = getGivenAnswers(request, permission);
    const isPending = permission.status === 'pending';
    return (
        <View>
            <AnswersFrame isOpen={isPending} onMeasured={measured}>
                {answers.map((answer) => (
                    <PermissionActionButton
                        key={answer.kind}
                        label={answer.label}
                        numberOfLines={answer.kind === 'yes' ? 1 : 2}
                        isOpen={isPending}
                        isMarked={given.includes(answer.kind)}
                        // A request that was withdrawn has no answer, so all of them are dimmed.
                        isDimmed={permission.status === 'canceled' || given.some((kind) => kind !== answer.kind)}
                        loading={isPending && inFlight === answer.kind}
                        disabled={!isPending || inFlight !== null}
                        onPress={whenMeant(() => send(answer))}
                    />
                ))}
            </AnswersFrame>
            {isPending ? <AnswerNote given={sent} style={[styles.note, isTablet && styles.noteAtTheEnd]} /> : null}
        </View>
    );
}

const styles = StyleSheet.create({
    note: { paddingHorizontal: 8, paddingBottom: 6 },
    noteAtTheEnd: { textAlign: 'right' },
});
