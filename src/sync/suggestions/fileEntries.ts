import { createBreather } from '@/utils/async/breather';
import type { Entries } from './fuzzyIndex';

export interface FileEntry {
    /** Ends with a slash if this is a folder. */
    fileName: string;
    /** The folder it lies in, with a slash at the end. Empty at the top. */
    filePath: string;
    fullPath: string;
    fileType: 'file' | 'folder';
}

/**
 * No file system has longer paths. Such a line is skipped, because listing its folders would take time and memory by
 * the square of its length.
 */
const LONGEST_PATH = 4096;
const LINES_BETWEEN_BREATHS = 100;

/**
 * Reads a listing with one file per line: the files in their order, then each of their folders once. A file's entry is
 * created only when it is read, because garbage collection among tens of thousands of new objects takes longer than a
 * frame.
 */
export async function readFileEntries(listing: string): Promise<Entries<FileEntry>> {
    const breathe = createBreather(4);
    const starts: number[] = [];
    const folders = new Map<string, FileEntry>();
    for (let start = 0, count = 1; start < listing.length; count++) {
        const { path, next } = readLine(listing, start);
        if (path.length <= LONGEST_PATH && path.trim()) {
            starts.push(start);
            const { filePath } = fileEntry(path);
            if (!folders.has(filePath)) addFolders(filePath, folders);
        }
        start = next;
        if (count % LINES_BETWEEN_BREATHS === 0) await breathe();
    }
    const folderEntries = [...folders.values()];
    const amongFolders = (index: number) => Math.max(0, index - starts.length);
    return {
        length: starts.length + folderEntries.length,
        slice: (from, to) =>
            starts
                .slice(from, to)
                .map((start) => fileEntry(readLine(listing, start).path))
                .concat(folderEntries.slice(amongFolders(from), amongFolders(to))),
    };
}

function readLine(listing: string, start: number) {
    const lineBreak = listing.indexOf('\n', start);
    const end = lineBreak < 0 ? listing.length : lineBreak;
    return { path: listing.slice(start, listing[end - 1] === '\r' ? end - 1 : end), next: end + 1 };
}

function fileEntry(path: string): FileEntry {
    const filePath = path.slice(0, path.lastIndexOf('/') + 1);
    return { fileName: path.slice(filePath.length) || path, filePath, fullPath: path, fileType: 'file' };
}

function addFolders(path: string, folders: Map<string, FileEntry>): void {
    let filePath = '';
    for (const name of path.split('/').slice(0, -1)) {
        const fullPath = `${filePath}${name}/`;
        if (fullPath !== '/' && !folders.has(fullPath)) {
            folders.set(fullPath, { fileName: `${name}/`, filePath, fullPath, fileType: 'folder' });
        }
        filePath = fullPath;
    }
}
