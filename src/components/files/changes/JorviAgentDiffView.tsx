import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { getJorviAgentGitState, supportsJorviAgentGit } from '@/sync/files/changes/kezGitCalls';
import { useFilesChangedAt } from '@/sync/storage/hooks/workingCopyHooks';
import { errorMessage } from '@/utils/errors/errorMessage';
import type { JorviAgentGitState } from '@/wire/kezGit';
import type { Metadata } from '@/wire/metadata';
import { MissingChanges } from '../MissingChanges';
import { OldChangesBar } from '../NothingCame';
import { useAskWhileShown } from '../useAskWhileShown';
import { useSilence } from '../useSilence';
import { JorviAgentDiffFiles } from './JorviAgentDiffFiles';
import { ChangesMessage } from './notices';

interface Load {
    /** The last comparison that has arrived. */
    state: JorviAgentGitState | null;
    /** Why no newer one has arrived. */
    error: string | null;
}

function useKezGitState(sessionId: string, isSupported: boolean): [Load, () => void] {
    const [load, setLoad] = useState<Load>({ state: null, error: null });
    const [tries, setTries] = useState(0);
    const changedAt = useFilesChangedAt(sessionId);
    useAskWhileShown(sessionId, [isSupported, tries, changedAt].join(), () => {
        if (!isSupported) return;
        let isCurrent = true;
        getJorviAgentGitState(sessionId).then(
            (state) => isCurrent && setLoad({ state, error: null }),
            (cause) => {
                const error = errorMessage(cause, '') || 'Could not load changes from Ombrix Agent.';
                if (isCurrent) setLoad(({ state }) => ({ state, error }));
            },
        );
        return () => {
            isCurrent = false;
        };
    });
    const retry = () => {
        setLoad(({ state }) => ({ state, error: null }));
        setTries((count) => count + 1);
    };
    return [load, retry];
}

interface Props {
    sessionId: string;
    metadata: Metadata;
    scrollToFile?: string;
}

/** How a Kez workspace differs from the commit at which it left origin/main. */
export function JorviAgentDiffView({ sessionId, metadata, scrollToFile }: Props) {
    const isSupported = supportsJorviAgentGit(metadata);
    const [{ state, error }, retry] = useKezGitState(sessionId, isSupported);
    const silence = useSilence(sessionId);
    if (!isSupported) {
        return <ChangesMessage message="Update Ombrix Agent on your computer to view changes in this session." />;
    }
    if (!state) {
        if (error && !silence) return <ChangesMessage message={error} onRetry={retry} />;
        return <MissingChanges sessionId={sessionId} kind={error ? 'unanswered' : 'loading'} retry={retry} />;
    }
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
