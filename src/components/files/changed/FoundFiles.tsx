/*
 * Runs the search for a query and shows its files, or a notice that fits the reason why there are
 * none.
 */
import { PageNotice } from '@/components/kit/PageNotice';
import { t } from '@/text/t';
import { NothingCame } from '../NothingCame';
import { useSilence } from '../useSilence';
import { FileList } from './FileList';
import { foundRows } from './fileRows';
import { useFileSearch } from './useFileSearch';

interface FoundFilesProps {
    sessionId: string;
    query: string;
    onOpen: (path: string) => void;
}

export function FoundFiles({ sessionId, query, onOpen }: FoundFilesProps) {
    const silence = useSilence(sessionId);
    const files = useFileSearch(sessionId, query, silence);
    // Null means that no answer counts yet, which differs from an empty list.
    if (!files) return <PageNotice isBusy text={t('files.searching')} />;
    if (files.length > 0) return <FileList rows={foundRows(files, query)} onOpen={onOpen} />;
    // This check comes before the two below: while the computer is silent, an empty list does not
    // prove that there are no files.
    if (silence) return <NothingCame sessionId={sessionId} />;
    if (query === '') return <PageNotice icon="folder-outline" title={t('files.noFilesInProject')} />;
    return <PageNotice icon="search" title={t('files.noFilesFound')} text={t('files.tryDifferentTerm')} />;
}
