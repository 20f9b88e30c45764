import { useCallback, useEffect, useState } from 'react';
import { FileLoads } from '@/sync/files/changes/FileLoads';
import type { KezFileResult } from '@/sync/files/changes/kezItems';
import { readJorviAgentGitFile } from '@/sync/files/changes/readKezGitFile';
import { errorMessage } from '@/utils/errors/errorMessage';
import type { JorviAgentGitFile } from '@/wire/kezGit';

const FILES_AT_A_TIME = 2;

async function read(sessionId: string, base: string, file: JorviAgentGitFile): Promise<KezFileResult> {
    try {
        return { content: await readJorviAgentGitFile(sessionId, base, file), error: null };
    } catch (error) {
        const words = errorMessage(error, '') || 'Could not load this file. Reload changes to try again.';
        return { content: null, error: words };
    }
}

/** Reads a file when it is asked for, and only once: a failure too stays until the comparison is loaded again. */
export function useJorviAgentGitFiles(sessionId: string, base: string, files: readonly JorviAgentGitFile[]) {
    const [results, setResults] = useState<ReadonlyMap<string, KezFileResult>>(new Map());
    const [{ loads, requested }] = useState(() => ({
        requested: new Set<string>(),
        loads: new FileLoads<KezFileResult>(FILES_AT_A_TIME, (path, result) =>
            setResults((old) => new Map(old).set(path, result)),
        ),
    }));
    useEffect(
        () => () => {
            loads.cancel();
            requested.clear();
        },
        [loads, requested],
    );
    const requestContent = useCallback(
        (path: string) => {
            const file = files.find((each) => each.path === path);
            if (!file || requested.has(path)) return;
            requested.add(path);
            loads.add([[path, () => read(sessionId, base, file)]]);
        },
        [sessionId, base, files, loads, requested],
    );
    return { results, requestContent };
}
