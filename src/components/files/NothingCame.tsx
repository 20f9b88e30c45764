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

/** Shown in place of something that the session's computer has not sent. Says why. */
export function NothingCame(asked: Asked) {
    const { hasAnswered, words, retry } = useExplanation(asked);
    return (
        <PageNotice icon={hasAnswered ? 'alert-circle-outline' : 'cloud-offline-outline'} text={words}>
            {retry ? <TextButton title={t('common.retry')} onPress={retry} /> : null}
        </PageNotice>
    );
}

/** A bar above data that may be outdated. Empty while the data is what the computer reported last. */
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

/**
 * Why nothing came, in words. `retry` is left out where asking again cannot help: if the session has ended, or the
 * connection is down.
 */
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
