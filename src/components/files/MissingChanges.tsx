import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { TextButton } from '@/components/kit/buttons/TextButton';
import { PageNotice } from '@/components/kit/PageNotice';
import { Spinner } from '@/components/kit/Spinner';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { t } from '@/text/t';
import type { WorkingCopy, WorkingCopyState } from './useGitStatusFiles';
import { useSilence } from './useSilence';

interface Asked extends Pick<WorkingCopy, 'retry'> {
    sessionId: string;
}

interface MissingChangesProps extends Asked {
    kind: Exclude<WorkingCopyState['kind'], 'listed'>;
}

/** Stands where a session's changes would, and says why there are none to see. */
export function MissingChanges({ kind, ...asked }: MissingChangesProps) {
    const isLineDown = useSilence(asked.sessionId) === 'status.lineDown';
    if (kind === 'noRepository') {
        return <PageNotice icon="git-branch-outline" title={t('files.notRepo')} text={t('files.notUnderGit')} />;
    }
    return kind === 'loading' && !isLineDown ? <Spinner style={styles.spinner} /> : <NoAnswer {...asked} />;
}

/** Stands where something of the session's computer would that did not come. */
export function NoAnswer({ sessionId, retry }: Asked) {
    const silence = useSilence(sessionId) ?? 'files.noAnswer';
    return (
        <PageNotice icon="cloud-offline-outline" text={t(silence)}>
            {retry && silence === 'files.noAnswer' ? <TextButton title={t('common.retry')} onPress={retry} /> : null}
        </PageNotice>
    );
}

interface OldChangesBarProps extends Asked {
    isOld: boolean;
    /** The computer's own word on why. */
    reason?: string | null;
}

/** Above what may be old. Nothing while it is as the computer told it last. */
export function OldChangesBar({ sessionId, isOld, reason, retry }: OldChangesBarProps) {
    const silence = useSilence(sessionId);
    if (!isOld && silence !== 'status.lineDown') return null;
    const mayRetry = silence === null || silence === 'files.noAnswer';
    return (
        <View role="status" accessibilityLiveRegion="polite" style={styles.bar}>
            <Text numberOfLines={scaledLines(3)} style={styles.words}>
                {silence ? t(silence) : (reason ?? t('files.noAnswer'))}
            </Text>
            {retry && mayRetry ? <TextButton title={t('common.retry')} onPress={retry} /> : null}
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    spinner: { flex: 1 },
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
