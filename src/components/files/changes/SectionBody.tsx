/*
 * Decides what an opened file shows and asks for its content if there is none. An item passes from
 * `SectionBody` to `SectionContent`, which picks a notice, an image, a diff or a spinner. The
 * spinner's mounting sends the request; once the item arrives with something to show, another
 * branch replaces it. A diff may hold several files, and each gets its own view.
 */
import { useCallback, useEffect, useEffectEvent, useMemo } from 'react';
import { StyleSheet } from 'react-native-unistyles';
import { useSteadyDiff } from '@/components/diff/colouring/useSteadyDiff';
import { DiffFileView, type DiffFileViewProps } from '@/components/diff/DiffFileView';
import { DiffImageView } from '@/components/diff/DiffImageView';
import { useDiffDocument } from '@/components/diff/useDiffDocument';
import { Spinner } from '@/components/kit/Spinner';
import type { DiffFile, DiffSource } from '@/diff/model';
import type { DiffListItem } from '@/sync/files/changes/diffListItem';
import { t } from '@/text/t';
import { NoticeLine } from './notices';

interface DiffOptions extends Pick<DiffFileViewProps, 'showLineNumbers' | 'wrap' | 'split' | 'fontSize'> {
    /** Called when the user asks for the unchanged lines of a file. */
    onExpandContext?: (path: string) => void;
}

export interface SectionOptions extends DiffOptions {
    /** Called once for each opening of a file that has nothing to show yet. A failure is ignored. */
    onRequestContent?: (path: string) => void | Promise<void>;
}

const COLLAPSE_AFTER = 600;

/** What an open file shows. */
export function SectionBody(props: SectionOptions & { item: DiffListItem }) {
    return (
        <>
            {props.item.origin && <NoticeLine text={props.item.origin} />}
            <SectionContent {...props} />
        </>
    );
}

function SectionContent({ item, onRequestContent, ...options }: SectionOptions & { item: DiffListItem }) {
    const { path, error, message, image, source } = item;
    // An error wins over a message, and both win over content that the item may also hold. Because
    // of `||`, an empty error falls through to the message, and an empty message to the content.
    const notice = error || message;
    if (notice) return <NoticeLine text={notice} />;
    if (image) return <DiffImageView before={image.before} after={image.after} />;
    if (source) return <SectionDiff item={item} source={source} {...options} />;
    return <AwaitedContent request={() => onRequestContent?.(path)} />;
}

function AwaitedContent({ request }: { request: () => void | Promise<void> }) {
    // The effect event calls the `request` of the latest render, though the effect itself runs
    // only on mounting. Being `async`, it turns a thrown error into a rejection, which the `catch`
    // below swallows along with a failed promise.
    const ask = useEffectEvent(async () => request());
    useEffect(() => {
        ask().catch(() => {});
    }, []);
    return <Spinner style={styles.spinner} />;
}

function SectionDiff({ item, source, ...options }: DiffOptions & { item: DiffListItem; source: DiffSource }) {
    const { path, isWhole = false } = item;
    const document = useDiffDocument(source);
    // The document and `isWhole` travel in one object, so that the lines shown and their folding
    // limit change together. The memo keeps that object the same until one of the two changes.
    const shown = useSteadyDiff(useMemo(() => ({ document, isWhole }), [document, isWhole]));
    const { files, error } = shown.document;
    // Tested before the empty list, since a document with an error and no files would otherwise
    // claim that nothing changed.
    if (error) return <NoticeLine text={error} />;
    if (files.length === 0) return <NoticeLine text={t('diff.noChanges')} />;
    return files.map((file, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a patch may name one path twice
        <SectionFile key={`${file.path}:${position}`} path={path} file={file} isWhole={shown.isWhole} {...options} />
    ));
}

interface SectionFileProps extends DiffOptions {
    path: string;
    file: DiffFile;
    isWhole: boolean;
}

function SectionFile({ path, file, isWhole, onExpandContext, ...look }: SectionFileProps) {
    // Reports the path of the list's item, not `file.path`, as the patch may name other paths that
    // the list does not know. Without a handler, `DiffFileView` gets undefined instead of a
    // function that does nothing.
    const expand = useCallback(() => onExpandContext?.(path), [onExpandContext, path]);
    return (
        <DiffFileView
            file={file}
            // If the user has asked for all lines, they are reading somewhere among them, so nothing is folded.
            collapseAfter={isWhole ? Number.POSITIVE_INFINITY : COLLAPSE_AFTER}
            onExpandContext={onExpandContext && expand}
            {...look}
        />
    );
}

const styles = StyleSheet.create({
    spinner: { padding: 12 },
});
