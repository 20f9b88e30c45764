import { useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { getJorviAgentGitState, supportsJorviAgentGit } from '@/sync/files/changes/kezGitCalls';
import { errorMessage } from '@/utils/errors/errorMessage';
import type { JorviAgentGitState } from '@/wire/kezGit';
import type { Metadata } from '@/wire/storageTypes';
import { JorviAgentDiffFiles } from './JorviAgentDiffFiles';
import { ChangesMessage, ChangesSpinner } from './notices';

type Load =
    | { kind: 'loading' }
    | { kind: 'ready'; state: JorviAgentGitState; revision: number }
    | { kind: 'error'; message: string };

/** Loads whenever the screen comes to the front. Only the newest load is heard, and only while it is there. */
function useKezGitState(sessionId: string, isSupported: boolean): [Load, () => void] {
    const [load, setLoad] = useState<Load>({ kind: 'loading' });
    const newest = useRef(0);
    const reload = useCallback(async () => {
        const revision = ++newest.current;
        setLoad({ kind: 'loading' });
        const outcome = await getJorviAgentGitState(sessionId).then(
            (state): Load => ({ kind: 'ready', state, revision }),
            (error): Load => ({
                kind: 'error',
                message: errorMessage(error, '') || 'Could not load changes from Ombrix Agent.',
            }),
        );
        if (revision === newest.current) setLoad(outcome);
    }, [sessionId]);
    useFocusEffect(
        useCallback(() => {
            if (isSupported) void reload();
            return () => {
                newest.current++;
            };
        }, [isSupported, reload]),
    );
    return [load, () => void reload()];
}

interface Props {
    sessionId: string;
    metadata: Metadata;
    scrollToFile?: string;
}

/** How a Kez workspace differs from where it left origin/main. */
export function JorviAgentDiffView({ sessionId, metadata, scrollToFile }: Props) {
    const isSupported = supportsJorviAgentGit(metadata);
    const [load, reload] = useKezGitState(sessionId, isSupported);
    if (!isSupported) {
        return <ChangesMessage message="Update Ombrix Agent on your computer to view changes in this session." />;
    }
    if (load.kind === 'loading') return <ChangesSpinner />;
    if (load.kind === 'error') return <ChangesMessage message={load.message} onRetry={reload} />;
    const { state, revision } = load;
    if (state.comparison !== 'ready' || state.base === null) {
        const message = 'A comparison with origin/main is not available for this workspace.';
        return <ChangesMessage message={message} onRetry={reload} />;
    }
    return (
        <JorviAgentDiffFiles
            key={revision}
            sessionId={sessionId}
            state={state}
            base={state.base}
            scrollToFile={scrollToFile}
        />
    );
}
