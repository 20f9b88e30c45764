import { createBreather } from '@/utils/breather';

export interface FileEntry {
    /** A folder's ends with a slash. */
    fileName: string;
    /** The folder it lies in, with a slash at the end. Empty at the top. */
    filePath: string;
    fullPath: string;
    fileType: 'file' | 'folder';
}

/** No file system has a longer one, and the folders of such a line would cost its length squared. */
const LONGEST_PATH = 4096;
const LINES_BETWEEN_BREATHS = 100;

/** The files of a listing in its order, then each of their folders once. */
export async function readFileEntries(listing: string): Promise<FileEntry[]> {
    const breathe = createBreather(6);
    const files: FileEntry[] = [];
    const folders = new Map<string, FileEntry>();
    for (let start = 0, count = 1; start < listing.length; count++) {
        const lineBreak = listing.indexOf('\n', start);
        const end = lineBreak < 0 ? listing.length : lineBreak;
        const path = listing.slice(start, listing[end - 1] === '\r' ? end - 1 : end);
        start = end + 1;
        if (count % LINES_BETWEEN_BREATHS === 0) await breathe();
        if (path.length > LONGEST_PATH || !path.trim()) continue;

        const filePath = path.slice(0, path.lastIndexOf('/') + 1);
        files.push({ fileName: path.slice(filePath.length) || path, filePath, fullPath: path, fileType: 'file' });
        if (!folders.has(filePath)) addFolders(filePath, folders);
    }
    return files.concat([...folders.values()]);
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
