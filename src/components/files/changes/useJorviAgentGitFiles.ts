import { useCallback, useEffect, useState } from 'react';
import { KezFileReads } from '@/sync/files/changes/KezFileReads';
import type { KezFileResult } from '@/sync/files/changes/kezItems';
import type { JorviAgentGitFile } from '@/wire/kezGit';

/** Reads the files of a comparison when they are asked for. */
export function useJorviAgentGitFiles(sessionId: string, base: string, files: readonly JorviAgentGitFile[]) {
    const [results, setResults] = useState<ReadonlyMap<string, KezFileResult>>(new Map());
    const [opened] = useState(() => new Set<string>());
    const [reads] = useState(
        () =>
            new KezFileReads((path, result, isOvertaken) => {
                // A file that is still open shows an outdated result until the new one arrives. A closed file is read
                // again when it is opened.
                if (isOvertaken && !opened.has(path)) return;
                setResults((old) =>
                    result.isSilence && old.get(path)?.content ? old : new Map(old).set(path, result),
                );
            }),
    );
    // The comparison may be another one, or the agent may have written other lines, but as many as before. So open
    // files are read again, and show their old lines until then.
    useEffect(() => {
        setResults((old) => (old.size === 0 ? old : new Map([...old].filter(([path]) => opened.has(path)))));
        for (const file of files) if (opened.has(file.path)) reads.request(sessionId, base, file);
        return () => reads.cancel();
    }, [reads, opened, sessionId, base, files]);
    const requestContent = useCallback(
        (path: string) => {
            const file = files.find((each) => each.path === path);
            if (file) reads.request(sessionId, base, file);
        },
        [sessionId, base, files, reads],
    );
    /**
     * Notes whether a file is open. The error of a failed read is forgotten, so that the file is read again when it is
     * opened.
     */
    const setOpen = useCallback(
        (path: string, isOpen: boolean) => {
            if (isOpen) opened.add(path);
            else opened.delete(path);
            setResults((old) => {
                if (!old.get(path)?.error) return old;
                const next = new Map(old);
                next.delete(path);
                return next;
            });
        },
        [opened],
    );
    return { results, requestContent, setOpen };
}
