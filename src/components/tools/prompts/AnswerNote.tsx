import type { StyleProp, TextStyle } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { LiveRegion } from '@/components/kit/LiveRegion';
import { Text } from '@/components/kit/Text';
import type { SentAnswer } from '@/sync/ops/sentAnswers';
import { useIsLineDown } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';

interface Props {
    given: SentAnswer | undefined;
    /** Says that the answer is being sent, for places where nothing else shows it. */
    tellsSending?: boolean;
    /** The note covers the session's status line, so it has to tell of a lost connection in its place. */
    coversStatus?: boolean;
    style?: StyleProp<TextStyle>;
}

/** What has become of an answer that the computer does not have yet. */
export function AnswerNote({ given, tellsSending = false, coversStatus = false, style }: Props) {
    const isLineDown = useIsLineDown();
    const hasFailed = given?.state === 'failed';
    const sending = isLineDown || tellsSending ? t('message.sending') : null;
    const onItsWay = isLineDown && coversStatus ? t('status.lineDown') : sending;
    const words = hasFailed ? t('agentQuestion.submitFailed') : given && onItsWay;
    return (
        <LiveRegion>
            {words ? <Text style={[styles.note, hasFailed && styles.failure, style]}>{words}</Text> : null}
        </LiveRegion>
    );
}

const styles = StyleSheet.create((theme) => ({
    note: { fontSize: 13, lineHeight: 18, color: theme.colors.textSecondary },
    failure: { color: theme.colors.textDestructive },
}));
