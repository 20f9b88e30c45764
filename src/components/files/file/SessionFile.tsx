/*
 * Turns the address of a file into a page. The address is parsed, the hook loads the file, and the
 * state it returns runs through a chain of early returns: no answer, loading, failed, binary. What
 * passes them all is text and goes to `FileView`, below a bar that tells when the content is old.
 * The same `retry` serves each place that offers another attempt.
 */
import { useMemo } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { TextButton } from '@/components/kit/buttons/TextButton';
import { layout } from '@/components/kit/dimensions/layout';
import { PageNotice } from '@/components/kit/PageNotice';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { readFileAddress } from '@/sync/files/fileAddress';
import { projectFileAt } from '@/sync/files/projectFiles';
import { t } from '@/text/t';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { NothingCame, OldChangesBar } from '../NothingCame';
import { useSilence } from '../useSilence';
import { FileView } from './FileView';
import { useSessionFile } from './useSessionFile';

interface SessionFileProps {
    sessionId: string;
    /** Path, line and column as the address has them. */
    path?: string;
    line?: string;
    column?: string;
}

/** One file on the session's computer: its uncommitted changes, and its text. */
export function SessionFile({ sessionId, path, line, column }: SessionFileProps) {
    // Parsed again only when one of the three strings changes, so other renders keep the same
    // object.
    const address = useMemo(() => readFileAddress({ path, line, column }), [path, line, column]);
    // The last argument is true when the address names no line, which is also what `FileView`
    // requires to open on the diff by itself.
    const { absolutePath, state, retry } = useSessionFile(sessionId, address.path, address.line === null);
    const silence = useSilence(sessionId);
    const { fileName } = projectFileAt(absolutePath);
    // While loading, only 'status.lineDown' replaces the spinner, and any other silence lets it
    // turn. After a failure any silence will do, and takes precedence over the error text below,
    // so this test has to come first.
    if (state.kind === 'loading' ? silence === 'status.lineDown' : state.kind === 'failed' && silence) {
        return <NothingCame sessionId={sessionId} retry={retry} />;
    }
    if (state.kind === 'loading') {
        return (
            <PageNotice>
                <Spinner label={null} />
                <Text style={styles.words}>{t('files.loadingFile', { fileName: markTurningSigns(fileName) })}</Text>
            </PageNotice>
        );
    }
    if (state.kind === 'failed') {
        return (
            <PageNotice>
                <Text style={styles.failure}>{t('common.error')}</Text>
                <Text style={styles.words}>{state.error}</Text>
                <TextButton title={t('common.retry')} onPress={retry} />
            </PageNotice>
        );
    }
    const { content, diff, isBinary } = state.file;
    // A start that came with an error is not announced as still loading: the bar above the file
    // then shows the error and offers the retry.
    const isComing = state.isStart && state.error === null;
    if (isBinary) {
        return (
            <PageNotice title={t('files.binaryFile')} text={t('files.cannotDisplayBinary')}>
                <Text style={styles.name}>{markTurningSigns(fileName)}</Text>
            </PageNotice>
        );
    }
    // `path` must stand after the spread address, whose own path it replaces with the absolute
    // one. Line and column still come from the address.
    return (
        <View style={styles.page}>
            <OldChangesBar
                sessionId={sessionId}
                isOld={state.error !== null}
                reason={state.error ?? undefined}
                retry={retry}
            />
            <FileView
                {...address}
                path={absolutePath}
                fileName={fileName}
                content={content}
                diff={diff}
                isComing={isComing}
            />
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    page: { flex: 1, width: '100%', maxWidth: layout.maxWidth, alignSelf: 'center' },
    words: { maxWidth: '100%', fontSize: 16, lineHeight: 22, textAlign: 'center', color: theme.colors.textSecondary },
    failure: { ...Typography.default('semiBold'), fontSize: 18, color: theme.colors.textDestructive },
    name: { maxWidth: '100%', fontSize: 14, textAlign: 'center', color: theme.colors.agentEventText },
}));
