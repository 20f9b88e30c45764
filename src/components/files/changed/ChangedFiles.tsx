import { useRouter } from 'expo-router';
import { useState } from 'react';
import { Keyboard, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { layout } from '@/components/kit/dimensions/layout';
import { MobileGlassSurface } from '@/components/kit/glass/MobileGlassSurface';
import { Icon } from '@/components/kit/Icon';
import { PageNotice } from '@/components/kit/PageNotice';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { getFileRoute } from '@/sync/files/fileAddress';
import { spellListedPath } from '@/sync/files/sessionFileLinks';
import type { GitStatusFiles } from '@/sync/records';
import { t } from '@/text/t';
import { FileSearchField } from '../FileSearchField';
import { useGitStatusFiles } from '../useGitStatusFiles';
import { FileList } from './FileList';
import { FoundFiles } from './FoundFiles';
import { changedRows } from './fileRows';
import { usePrefetchFileContents } from './usePrefetchFileContents';

/** What is staged and what is not in a session's folder, and a search over all its files. */
export function ChangedFiles({ sessionId }: { sessionId: string }) {
    const router = useRouter();
    const { data, isLoading } = useGitStatusFiles(sessionId);
    const [query, setQuery] = useState('');
    usePrefetchFileContents(sessionId, data);
    const open = (path: string) => {
        Keyboard.dismiss();
        router.push(getFileRoute(sessionId, spellListedPath(path)));
    };

    let list = <PageNotice icon="git-branch-outline" title={t('files.notRepo')} text={t('files.notUnderGit')} />;
    if (isLoading) list = <Spinner style={styles.spinner} />;
    else if (data && (query !== '' || data.totalStaged + data.totalUnstaged === 0)) {
        list = <FoundFiles sessionId={sessionId} query={query} onOpen={open} />;
    } else if (data) list = <FileList rows={changedRows(data)} onOpen={open} />;
    return (
        <View style={styles.page}>
            <FileSearchField onChange={setQuery} />
            {data ? <Branch changes={data} /> : null}
            <MobileGlassSurface style={styles.list}>{list}</MobileGlassSurface>
        </View>
    );
}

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
    spinner: { flex: 1 },
    branch: { gap: 2, paddingHorizontal: 28, paddingBottom: 12 },
    branchLine: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    branchIcon: { color: theme.colors.textSecondary },
    branchName: { ...Typography.default('semiBold'), flexShrink: 1, fontSize: 16, color: theme.colors.text },
    summary: { fontSize: 13, color: theme.colors.textSecondary },
}));
