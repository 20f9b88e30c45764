/*
 * Picks what stands in for the list of changes: a notice that there is no repository, a spinner,
 * or the reason why nothing came.
 */
import { StyleSheet } from 'react-native-unistyles';
import { PageNotice } from '@/components/kit/PageNotice';
import { Spinner } from '@/components/kit/Spinner';
import { useIsLineDown } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { type Asked, NothingCame } from './NothingCame';
import type { WorkingCopyState } from './useGitStatusFiles';

interface MissingChangesProps extends Asked {
    kind: Exclude<WorkingCopyState['kind'], 'listed'>;
}

/** Shown in place of a session's changes. Says why there are none to see. */
export function MissingChanges({ kind, ...asked }: MissingChangesProps) {
    const isLineDown = useIsLineDown();
    if (kind === 'noRepository') {
        return <PageNotice icon="git-branch-outline" title={t('files.notRepo')} text={t('files.notUnderGit')} />;
    }
    // The spinner needs a working connection. When the line is down, waiting would look endless,
    // so even `loading` shows the reason instead.
    return kind === 'loading' && !isLineDown ? <Spinner style={styles.spinner} /> : <NothingCame {...asked} />;
}

const styles = StyleSheet.create({
    spinner: { flex: 1 },
});
