/*
 * Asks for the comparison of one session's workspace and chooses what to show for the latest
 * answer. The hook keeps one `KezComparisons`, which reports through `setLatest`, and hands back
 * the pair of state and error along with a retry. The view tests support first, then a missing
 * state, then a comparison that cannot be drawn, and only then draws the files. An error that
 * comes along with a state does not hide the files: it becomes the reason in the bar above them.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { type KezComparison, KezComparisons } from '@/sync/files/changes/KezComparisons';
import { supportsJorviAgentGit } from '@/sync/files/changes/kezGitCalls';
import { useFilesChangedAt } from '@/sync/storage/hooks/workingCopyHooks';
import type { Metadata } from '@/wire/metadata';
import { MissingChanges } from '../MissingChanges';
import { OldChangesBar } from '../NothingCame';
import { useAskWhileShown } from '../useAskWhileShown';
import { useSilence } from '../useSilence';
import { JorviAgentDiffFiles } from './JorviAgentDiffFiles';
import { ChangesMessage } from './notices';

function useKezComparison(sessionId: string, isSupported: boolean): [KezComparison, () => void] {
    const [latest, setLatest] = useState<KezComparison>({ state: null, error: null });
    // Made in the initialiser, so one object serves every render and stays bound to the first
    // `sessionId`.
    const [comparisons] = useState(() => new KezComparisons(sessionId, setLatest));
    const [tries, setTries] = useState(0);
    const changedAt = useFilesChangedAt(sessionId);
    // The joined string is the key of the question. A retry that takes `tries` from 0 to 1 changes
    // its middle part, so the key differs even if no file has changed.
    useAskWhileShown(sessionId, [isSupported, tries, changedAt].join(), () =>
        isSupported ? comparisons.ask() : undefined,
    );
    const retry = () => {
        comparisons.forgetError();
        setTries((count) => count + 1);
    };
    return [latest, retry];
}

interface Props {
    sessionId: string;
    metadata: Metadata;
    scrollToFile?: string;
}

/**
 * How a Kez workspace differs from the commit at which it left origin/main. `sessionId` must stay the same while this
 * view is mounted.
 */
export function JorviAgentDiffView({ sessionId, metadata, scrollToFile }: Props) {
    const isSupported = supportsJorviAgentGit(metadata);
    const [{ state, error }, retry] = useKezComparison(sessionId, isSupported);
    const silence = useSilence(sessionId);
    if (!isSupported) {
        return <ChangesMessage message="Update Ombrix Agent on your computer to view changes in this session." />;
    }
    // Without a state there are no older files to fall back on. The error's own text appears only
    // if `silence` is falsy; otherwise an error counts as `unanswered`, and no error as `loading`.
    if (!state) {
        if (error && !silence) return <ChangesMessage message={error} onRetry={retry} />;
        return <MissingChanges sessionId={sessionId} kind={error ? 'unanswered' : 'loading'} retry={retry} />;
    }
    // The check for null also narrows `base` to the string that the list of files requires.
    if (state.comparison !== 'ready' || state.base === null) {
        const message = 'A comparison with origin/main is not available for this workspace.';
        return <ChangesMessage message={message} onRetry={retry} />;
    }
    return (
        <View style={styles.fill}>
            <OldChangesBar sessionId={sessionId} isOld={error !== null} reason={error ?? undefined} retry={retry} />
            <JorviAgentDiffFiles sessionId={sessionId} state={state} base={state.base} scrollToFile={scrollToFile} />
        </View>
    );
}

const styles = StyleSheet.create({
    fill: { flex: 1 },
});
