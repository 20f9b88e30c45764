/*
 * Puts a search field, the branch and one list on a page, and decides which list that is. The git
 * state and the query choose between changed files, found files and a notice. Opening a file leads
 * to its route, while opening a folder turns its path into the query, so the same page then lists
 * what the search finds there. Paths of changed files in sight go to the prefetch hook.
 */
import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useState } from 'react';
import { Keyboard, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { layout } from '@/components/kit/dimensions/layout';
import { MobileGlassSurface } from '@/components/kit/glass/MobileGlassSurface';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { kezCanSearchFiles, kezCanUseShell } from '@/sync/agents/kezCapabilities';
import { getFileRoute } from '@/sync/files/fileAddress';
import { isFolder } from '@/sync/files/gitStatusFiles';
import { spellListedPath } from '@/sync/files/sessionFileLinks';
import type { GitStatusFiles } from '@/sync/records';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { fileSearchCache } from '@/sync/suggestions/suggestionFile';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { ownEntry } from '@/utils/values/ownEntry';
import { FileSearchField } from '../FileSearchField';
import { MissingChanges } from '../MissingChanges';
import { OldChangesBar } from '../NothingCame';
import { useGitStatusFiles } from '../useGitStatusFiles';
import { FileList } from './FileList';
import { FoundFiles } from './FoundFiles';
import { changedRows } from './fileRows';
import { usePrefetchFileContents } from './usePrefetchFileContents';

/**
 * The staged and unstaged changes in a session's folder, and a search over all its files. Without a shell nobody can
 * ask git, and there is only the search.
 */
export function ChangedFiles({ sessionId }: { sessionId: string }) {
    const router = useRouter();
    // Runs each time the screen comes to the front. useCallback keeps the function the same
    // between renders, as a new one would make the effect run again after every render. What
    // `openReview` returns is handed on as the effect's cleanup.
    useFocusEffect(useCallback(() => sync.openReview(sessionId), [sessionId]));
    const hasOnlySearch = useStorage(({ sessions }) => {
        const metadata = ownEntry(sessions, sessionId)?.metadata;
        return !kezCanUseShell(metadata) && kezCanSearchFiles(metadata);
    });
    // What is left beside the state tells why nothing came and how to ask again. It goes unchanged
    // to the notices below.
    const { state, ...asked } = useGitStatusFiles(sessionId);
    const data = state.kind === 'listed' ? state.changes : null;
    const [query, setQuery] = useState('');
    // `openings` serves as the key of the search field. If the user opens a folder, edits the text
    // and opens the same folder again, `path` is equal but the count goes from 1 to 2, so the
    // field still starts afresh with the path.
    const [folder, setFolder] = useState({ path: '', openings: 0 });
    const prefetch = usePrefetchFileContents(sessionId);
    // A folder needs both updates: a new field does not report its first text through `onChange`,
    // so the query has to be set here as well.
    const open = (path: string) => {
        Keyboard.dismiss();
        if (isFolder(path)) {
            setQuery(path);
            setFolder(({ openings }) => ({ path, openings: openings + 1 }));
            return;
        }
        router.navigate(getFileRoute(sessionId, spellListedPath(path)));
    };

    // The search is the default list. It stays if the session can only search, if a query is
    // typed, or if git reports no changes at all. In the last case the query is empty.
    let list = <FoundFiles sessionId={sessionId} query={query} onOpen={open} />;
    if (state.kind !== 'listed') {
        if (!hasOnlySearch) list = <MissingChanges sessionId={sessionId} kind={state.kind} {...asked} />;
    } else if (query === '' && state.changes.totalStaged + state.changes.totalUnstaged > 0) {
        // The cache is cleared before `open` sets the query, so that the search which follows does
        // not answer from old entries.
        const openChanged = (path: string) => {
            // A folder in this list is new, so the search may not know its files yet.
            if (isFolder(path)) fileSearchCache.clearCache(sessionId);
            open(path);
        };
        list = <FileList rows={changedRows(state.changes)} onOpen={openChanged} onChangesInSight={prefetch} />;
    }
    return (
        <View style={styles.page}>
            {state.kind === 'listed' ? <OldChangesBar sessionId={sessionId} isOld={state.isOld} {...asked} /> : null}
            {/* An opened folder gets a new field, which begins with the folder's path. */}
            <FileSearchField key={folder.openings} text={folder.path} onChange={setQuery} />
            {data ? <Branch changes={data} /> : null}
            <MobileGlassSurface style={styles.list}>{list}</MobileGlassSurface>
        </View>
    );
}

/**
 * An empty or absent branch name is shown as a detached head. The name may shrink to one cut-off
 * line, so that a long one does not push the icon away.
 */
function Branch({ changes: { branch, totalStaged, totalUnstaged } }: { changes: GitStatusFiles }) {
    return (
        <View style={styles.branch}>
            <View style={styles.branchLine}>
                <Icon font="Octicons" name="git-branch" size={16} style={styles.branchIcon} />
                <Text numberOfLines={1} style={styles.branchName}>
                    {branch || t('files.detachedHead')}
                </Text>
            </View>
            <Text style={styles.summary}>{t('files.summary', { staged: totalStaged, unstaged: totalUnstaged })}</Text>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    page: { flex: 1, width: '100%', maxWidth: layout.maxWidth, alignSelf: 'center' },
    list: { flex: 1, marginHorizontal: 12, borderTopLeftRadius: 14, borderTopRightRadius: 14, overflow: 'hidden' },
    branch: { gap: 2, paddingHorizontal: 28, paddingBottom: 12 },
    branchLine: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    branchIcon: { color: theme.colors.textSecondary },
    branchName: { ...Typography.default('semiBold'), flexShrink: 1, fontSize: 16, color: theme.colors.text },
    summary: { fontSize: 13, color: theme.colors.textSecondary },
}));
