/*
 * Turns the lines of git's first status format into file entries and into lists of paths by kind
 * of change. Each line that fits goes into `files` and, with the same path, to a sorter made anew
 * for each call. Counts and the dirty check are then derived from that result alone.
 */
import { outputLines } from './outputLines';
import { countStatus, type StatusCounts, type StatusLists, StatusSorter } from './statusLists';

export interface StatusFile {
    path: string;
    index: string;
    working_dir: string;
    /** The earlier path of a renamed file. */
    from?: string;
}

export interface StatusSummary extends StatusLists {
    files: StatusFile[];
}

const ENTRY = /^(.)(.) (.+)$/s;
const ARROW = ' -> ';

/** Reads the output of "status --porcelain". */
export function parseStatusSummary(output: string): StatusSummary {
    const files: StatusFile[] = [];
    const sorter = new StatusSorter({ unchanged: ' ', renamed: 'R' });
    for (const line of outputLines(output)) {
        const [, index, workingDir, rest] = ENTRY.exec(line) ?? [];
        // Drops a line without two letters, a blank and at least one character of path.
        if (index === undefined || workingDir === undefined || rest === undefined) continue;
        const arrow = rest.indexOf(ARROW);
        // For "old.ts -> new.ts" the arrow is at 6, so the new path starts at 10.
        const path = arrow < 0 ? rest : rest.slice(arrow + ARROW.length);
        files.push({
            path,
            index,
            working_dir: workingDir,
            ...(arrow >= 0 && { from: rest.slice(0, arrow) }),
        });
        sorter.add(path, index, workingDir);
    }
    return { files, ...sorter.result() };
}

export function getStatusCounts(status: StatusSummary): StatusCounts {
    // Untracked files are in `files` too, so its length is already the total.
    return countStatus(status, status.files.length);
}

export function isDirty(status: StatusSummary): boolean {
    return status.files.length > 0;
}
