import { ScrollView, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useIsTablet, useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import type { ToolPermission } from '@/sync/transcript/messageTypes';
import type { Metadata } from '@/wire/storageTypes';
import { AnswerNote } from './AnswerNote';
import { PermissionActionButton } from './PermissionActionButton';
import { getGivenAnswers, getPermissionAnswers } from './permissionAnswers';
import { usePermissionAnswer } from './usePermissionAnswer';

interface Props {
    permission: ToolPermission;
    sessionId: string;
    toolName: string;
    toolInput: unknown;
    metadata: Metadata | null;
}

/** The answers to a permission request. Once it is decided they stay, as the record of which was given. */
export function PermissionFooter({ permission, sessionId, toolName, toolInput, metadata }: Props) {
    const { given: sent, inFlight, send } = usePermissionAnswer(sessionId, permission.id);
    const isTablet = useIsTablet();
    const maxHeight = Math.min(Math.round(useLayoutDimensions().height * 0.35), 260);
    const request = { toolName, toolInput, flavor: metadata?.flavor };
    const given = getGivenAnswers(request, permission);
    const isPending = permission.status === 'pending';
    return (
        <View>
            <ScrollView
                testID="permission-prompt"
                nestedScrollEnabled
                showsVerticalScrollIndicator={false}
                keyboardShouldPersistTaps="handled"
                style={[styles.area, { maxHeight }]}
                contentContainerStyle={[styles.column, isTablet && styles.atTheEnd]}
            >
                {getPermissionAnswers(request).map((answer) => (
                    <PermissionActionButton
                        key={answer.kind}
                        label={answer.label}
                        numberOfLines={answer.kind === 'yes' ? 1 : 2}
                        isOpen={isPending}
                        isMarked={given.includes(answer.kind)}
                        // Of a request that was withdrawn no answer counts.
                        isDimmed={permission.status === 'canceled' || given.some((kind) => kind !== answer.kind)}
                        loading={isPending && inFlight === answer.kind}
                        disabled={!isPending || inFlight !== null}
                        onPress={() => send(answer)}
                    />
                ))}
            </ScrollView>
            {isPending ? <AnswerNote given={sent} style={[styles.note, isTablet && styles.noteAtTheEnd]} /> : null}
        </View>
    );
}

const styles = StyleSheet.create({
    area: { flexGrow: 0, marginVertical: 6 },
    // With room for the ring and for the margin of touch.
    column: { gap: 7, paddingVertical: 3, paddingHorizontal: 8 },
    atTheEnd: { alignItems: 'flex-end' },
    note: { paddingHorizontal: 8, paddingBottom: 6 },
    noteAtTheEnd: { textAlign: 'right' },
});
