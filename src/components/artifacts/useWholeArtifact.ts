import { useEffect, useState } from 'react';
import type { Artifact } from '@/sync/records';
import { useSocketStatus } from '@/sync/storage/hooks/accountHooks';
import { sync } from '@/sync/sync';

type WholeArtifact = { kind: 'loading' } | { kind: 'failed' } | { kind: 'loaded'; artifact: Artifact };

/**
 * The stored document with its body. If the store lacks the body, it is fetched, and fetched again whenever the stored
 * document changes. If the connection was lost before the body arrived, the next connection asks again.
 */
export function useWholeArtifact(stored: Artifact | null): WholeArtifact | null {
    const [fetched, setFetched] = useState<{ of: Artifact; artifact: Artifact | null }>();
    const isConnected = useSocketStatus().status === 'connected';
    const hasCome = !stored || stored.body !== undefined || (fetched?.of === stored && fetched.artifact !== null);
    // biome-ignore lint/correctness/useExhaustiveDependencies: a line that comes back is a reason to ask
    useEffect(() => {
        if (hasCome) return;
        let isCurrent = true;
        void sync
            .fetchArtifactWithBody(stored.id)
            .then((artifact) => isCurrent && setFetched({ of: stored, artifact }));
        return () => {
            isCurrent = false;
        };
    }, [stored, hasCome, isConnected]);
    if (!stored) return null;
    if (stored.body !== undefined) return { kind: 'loaded', artifact: stored };
    if (fetched?.of !== stored) return { kind: 'loading' };
    return fetched.artifact ? { kind: 'loaded', artifact: fetched.artifact } : { kind: 'failed' };
}
