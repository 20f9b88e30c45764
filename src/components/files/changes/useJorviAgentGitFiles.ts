import { useCallback, useEffect, useState } from 'react';
import { KezFileReads } from '@/sync/files/changes/KezFileReads';
import type { KezFileResult } from '@/sync/files/changes/kezItems';
import type { JorviAgentGitFile } from '@/wire/kezGit';

/** Reads a file when it is asked for. */
export function useJorviAgentGitFiles(sessionId: string, base: string, files: readonly JorviAgentGitFile[]) {
    const [results, setResults] = useState<ReadonlyMap<string, KezFileResult>>(new Map());
    const [reads] = useState(
        () => new KezFileReads((path, result) => setResults((old) => new Map(old).set(path, result))),
    );
    // Another comparison reads anew what is open.
    // biome-ignore lint/correctness/useExhaustiveDependencies: new files are another comparison
    useEffect(
        () => () => {
            reads.cancel();
            setResults(new Map());
        },
        [reads, files],
    );
    const requestContent = useCallback(
        (path: string) => {
            const file = files.find((each) => each.path === path);
            if (file) reads.request(sessionId, base, file);
        },
        [sessionId, base, files, reads],
    );
    /** A file that could not be read is read again when it is opened. */
    const forgetFailure = useCallback((path: string) => {
        setResults((old) => {
            if (!old.get(path)?.error) return old;
            const next = new Map(old);
            next.delete(path);
            return next;
        });
    }, []);
    return { results, requestContent, forgetFailure };
}
