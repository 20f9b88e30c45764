import { errorMessage } from '@/utils/errors/errorMessage';
import type { JorviAgentGitFile } from '@/wire/kezGit';
import { FileLoads } from './FileLoads';
import { FetchFailure } from './fetchFailure';
import type { KezFileResult } from './kezItems';
import { readJorviAgentGitFile } from './readKezGitFile';

const FILES_AT_A_TIME = 2;

async function read(sessionId: string, base: string, file: JorviAgentGitFile): Promise<KezFileResult> {
    try {
        return { content: await readJorviAgentGitFile(sessionId, base, file), error: null };
    } catch (error) {
        const words = errorMessage(error, '') || 'Could not load this file. Reload changes to try again.';
        return { content: null, error: words, isSilence: error instanceof FetchFailure && error.isSilence };
    }
}

/**
 * The file reads of one comparison. Each file is read once, and again only after a failure. A file that arrives after
 * the next comparison has begun is reported all the same: beside a working agent each comparison may be overtaken before
 * a slow line has brought its files, and then none would ever show.
 */
export class KezFileReads {
    private readonly requested = new Set<string>();
    private readonly loads: FileLoads<KezFileResult>;

    constructor(onResult: (path: string, result: KezFileResult, isOvertaken: boolean) => void) {
        this.loads = new FileLoads(FILES_AT_A_TIME, (path, result, isOvertaken) => {
            if (result.error !== null) {
                if (isOvertaken) return;
                this.requested.delete(path);
            }
            onResult(path, result, isOvertaken);
        });
    }

    request(sessionId: string, base: string, file: JorviAgentGitFile): void {
        if (this.requested.has(file.path)) return;
        this.requested.add(file.path);
        this.loads.add(file.path, () => read(sessionId, base, file));
    }

    cancel(): void {
        this.loads.cancel();
        this.requested.clear();
    }
}
