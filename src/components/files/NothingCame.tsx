import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { TextButton } from '@/components/kit/buttons/TextButton';
import { LiveRegion } from '@/components/kit/LiveRegion';
import { PageNotice } from '@/components/kit/PageNotice';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { useIsLineDown } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { shortened } from './changes/notices';
import type { WorkingCopy } from './useGitStatusFiles';
import { useSilence } from './useSilence';

export interface Asked extends Pick<WorkingCopy, 'reason' | 'retry'> {
    sessionId: string;
}

/** Stands where something of the session's computer would that did not come. */
export function NothingCame(asked: Asked) {
    const { hasAnswered, words, retry } = useExplanation(asked);
    return (
        <PageNotice icon={hasAnswered ? 'alert-circle-outline' : 'cloud-offline-outline'} text={words}>
            {retry ? <TextButton title={t('common.retry')} onPress={retry} /> : null}
        </PageNotice>
    );
}

/** Above what may be old. Nothing while it is as the computer told it last. */
export function OldChangesBar({ isOld, ...asked }: Asked & { isOld: boolean }) {
    const isLineDown = useIsLineDown();
    const { words, retry } = useExplanation(asked);
    return (
        <LiveRegion>
            {isOld || isLineDown ? (
                <View style={styles.bar}>
                    <Text numberOfLines={scaledLines(3)} style={styles.words}>
                        {words}
                    </Text>
                    {retry ? <TextButton title={t('common.retry')} onPress={retry} /> : null}
                </View>
            ) : null}
        </LiveRegion>
    );
}

/** Where a session has ended, or the line is down, there is no use in asking again. */
function useExplanation({ sessionId, reason, retry }: Asked) {
    const silence = useSilence(sessionId);
    return {
        hasAnswered: !silence && !!reason,
        words: silence ? t(silence) : shortened(reason || t('files.noAnswer')),
        retry: silence === null || silence === 'files.noAnswer' ? retry : undefined,
    };
}

const styles = StyleSheet.create((theme) => ({
    bar: {
        flexDirection: 'row',
        alignItems: 'center',
        justifyContent: 'space-between',
        minHeight: 44,
        paddingLeft: 16,
        backgroundColor: theme.colors.surfaceHigh,
    },
    words: { flexShrink: 1, fontSize: 14, lineHeight: 20, color: theme.colors.textSecondary },
}));
