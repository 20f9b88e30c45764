import { useCallback, useEffect, useEffectEvent } from 'react';
import { StyleSheet } from 'react-native-unistyles';
import { DiffFileView, type DiffFileViewProps } from '@/components/diff/DiffFileView';
import { DiffImageView } from '@/components/diff/DiffImageView';
import { useDiffDocument } from '@/components/diff/useDiffDocument';
import { Spinner } from '@/components/kit/Spinner';
import type { DiffSource } from '@/diff/model';
import type { DiffListItem } from '@/sync/files/changes/diffListItem';
import { t } from '@/text/t';
import { NoticeLine } from './notices';

interface DiffOptions extends Pick<DiffFileViewProps, 'showLineNumbers' | 'wrap' | 'split' | 'fontSize'> {
    /** The person asks for the unchanged lines of this file. */
    onExpandContext?: (path: string) => void;
}

export interface SectionOptions extends DiffOptions {
    /** A file is open and has nothing to show. Asked once for each opening; a failure is not heard. */
    onRequestContent?: (path: string) => void | Promise<void>;
}

const COLLAPSE_AFTER = 600;

/** What an open file shows. */
export function SectionBody({ item, onRequestContent, ...options }: SectionOptions & { item: DiffListItem }) {
    const { path, error, message, image, source } = item;
    const notice = error || message;
    if (notice) return <NoticeLine text={notice} />;
    if (image) return <DiffImageView before={image.before} after={image.after} />;
    if (source) return <SectionDiff path={path} source={source} {...options} />;
    return <AwaitedContent request={() => onRequestContent?.(path)} />;
}

function AwaitedContent({ request }: { request: () => void | Promise<void> }) {
    const ask = useEffectEvent(async () => request());
    useEffect(() => {
        ask().catch(() => {});
    }, []);
    return <Spinner style={styles.spinner} />;
}

function SectionDiff({ path, source, onExpandContext, ...look }: DiffOptions & { path: string; source: DiffSource }) {
    const { files, error } = useDiffDocument(source);
    const expand = useCallback(() => onExpandContext?.(path), [onExpandContext, path]);
    if (error) return <NoticeLine text={error} />;
    const hasChanges =
        source.kind === 'contents'
            ? files.some(({ rows }) => rows.some(({ kind }) => kind === 'line'))
            : files.length > 0;
    if (!hasChanges) return <NoticeLine text={t('diff.noChanges')} />;
    return files.map((file, position) => (
        <DiffFileView
            // biome-ignore lint/suspicious/noArrayIndexKey: a patch may name one path twice
            key={`${file.path}:${position}`}
            file={file}
            collapseAfter={COLLAPSE_AFTER}
            onExpandContext={onExpandContext && expand}
            {...look}
        />
    ));
}

const styles = StyleSheet.create({
    spinner: { padding: 12 },
});
