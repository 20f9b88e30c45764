import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { TextButton } from '@/components/kit/buttons/TextButton';
import { PageNotice } from '@/components/kit/PageNotice';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { useIsLineDown } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import type { WorkingCopy, WorkingCopyState } from './useGitStatusFiles';

interface MissingChangesProps extends Pick<WorkingCopy, 'retry'> {
    kind: Exclude<WorkingCopyState['kind'], 'listed'>;
}

/** Stands where a session's changes would, and says why there are none to see. */
export function MissingChanges({ kind, retry }: MissingChangesProps) {
    const isLineDown = useIsLineDown();
    if (kind === 'noRepository') {
        return <PageNotice icon="git-branch-outline" title={t('files.notRepo')} text={t('files.notUnderGit')} />;
    }
    if (isLineDown) return <PageNotice icon="cloud-offline-outline" text={t('status.lineDown')} />;
    if (kind === 'loading') return <Spinner style={styles.spinner} />;
    return (
        <PageNotice icon="cloud-offline-outline" text={t('files.noAnswer')}>
            {retry ? <TextButton title={t('common.retry')} onPress={retry} /> : null}
        </PageNotice>
    );
}

/** Above a list that may be old. Nothing while it is as git told it last. */
export function OldChangesBar({ isOld, retry }: Pick<WorkingCopy, 'retry'> & { isOld: boolean }) {
    const isLineDown = useIsLineDown();
    if (!isOld && !isLineDown) return null;
    return (
        <View role="status" accessibilityLiveRegion="polite" style={styles.bar}>
            <Text style={styles.words}>{t(isLineDown ? 'status.lineDown' : 'files.noAnswer')}</Text>
            {retry && !isLineDown ? <TextButton title={t('common.retry')} onPress={retry} /> : null}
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
