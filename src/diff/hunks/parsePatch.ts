import type { DiffFileKind, DiffHunk, RawDiffFile } from './hunk';
import { readHunkHeader, watchFileHeaders } from './hunkHeader';
import { cleanPath, plainPath, splitGitPaths } from './patchPaths';
import { splitLines } from './splitLines';

const NO_FILE = '/dev/null';

const KIND_BY_NOTICE: readonly (readonly [string, DiffFileKind])[] = [
    ['new file mode', 'added'],
    ['deleted file mode', 'deleted'],
    ['Binary files', 'binary'],
    ['GIT binary patch', 'binary'],
];

/** What git writes above the hunks of a file that was moved, copied, or has another mode. */
const NOTICE = /^(?:(?:old|new|new file|deleted file) mode|(?:dis)?similarity index|(?:rename|copy) (?:from|to)) /;

/** The files of a unified diff, with or without git's headers. It never fails: what it cannot read, it passes over. */
export function parsePatch(text: string): RawDiffFile[] {
    const reader = new PatchReader();
    const lines = splitLines(text);
    lines.forEach((line, at) => {
        if (beginsFile(lines, at)) reader.endFile();
        reader.read(line);
    });
    return reader.files.filter(({ path, hunks }) => path !== '' || hunks.length > 0);
}

/** In a patch without git's headers only these three lines show where the next file begins. */
const beginsFile = (lines: readonly string[], at: number) =>
    lines[at]!.startsWith('--- ') && lines[at + 1]?.startsWith('+++ ') && !!readHunkHeader(lines[at + 2] ?? '');

class PatchReader {
    readonly files: RawDiffFile[] = [];
    private readonly isFileHeader = watchFileHeaders();
    private file: RawDiffFile | undefined;
    /** The hunk that is being read. It stays open until the next one, however many lines its header has promised. */
    private hunk: DiffHunk | undefined;
    private oldNo = 0;
    private newNo = 0;
    private followsOldHeader = false;

    read(line: string): void {
        if (this.isFileHeader(line)) {
            if (line[0] === '-') this.readOldPath(cleanPath(line.slice(4)));
            else this.readNewPath(cleanPath(line.slice(4)));
            return;
        }
        const text = line.slice(1);
        switch (line[0] ?? ' ') {
            case '+':
                this.hunk?.lines.push({ type: 'add', text, newNo: this.newNo++ });
                break;
            case '-':
                this.hunk?.lines.push({ type: 'del', text, oldNo: this.oldNo++ });
                break;
            case ' ':
                this.hunk?.lines.push({ type: 'ctx', text, oldNo: this.oldNo++, newNo: this.newNo++ });
                break;
            case '@':
                this.openHunk(line);
                break;
            default:
                this.readNotice(line);
        }
    }

    /** Ends the file only after a complete hunk: before that, what looks like a file header is content. */
    endFile(): void {
        if (!this.hunk) return;
        const { oldStart, oldLines, newStart, newLines } = this.hunk;
        if (this.oldNo < oldStart + oldLines || this.newNo < newStart + newLines) return;
        this.file = undefined;
        this.hunk = undefined;
    }

    private fileOrNew(path = ''): RawDiffFile {
        if (!this.file) {
            this.file = { path, kind: 'modified', hunks: [], notices: [] };
            this.files.push(this.file);
        }
        return this.file;
    }

    private openHunk(line: string): void {
        const header = readHunkHeader(line);
        if (!header) return;
        this.hunk = { ...header, lines: [] };
        this.fileOrNew().hunks.push(this.hunk);
        this.oldNo = header.oldStart;
        this.newNo = header.newStart;
    }

    private readOldPath(path: string): void {
        if (path === NO_FILE) this.fileOrNew().kind = 'added';
        else this.fileOrNew(path).oldPath = path;
        this.followsOldHeader = true;
    }

    private readNewPath(path: string): void {
        const file = this.fileOrNew();
        if (path === NO_FILE) {
            file.kind = 'deleted';
            file.path ||= file.oldPath ?? '';
        } else if (this.followsOldHeader || !file.path) {
            file.path = path;
        }
        this.followsOldHeader = false;
    }

    private readNotice(line: string): void {
        const after = (start: string) => (line.startsWith(start) ? line.slice(start.length) : null);
        if (line.startsWith('diff -')) {
            this.file = undefined;
            this.hunk = undefined;
            this.followsOldHeader = false;
            const paths = splitGitPaths(after('diff --git ') ?? '');
            if (paths) this.fileOrNew(paths.path).oldPath = paths.oldPath;
            return;
        }
        // Git writes these two paths without "a/" or "b/" in front, so a folder of that name is a real one.
        const [from, to] = [after('rename from '), after('rename to ')];
        if (to !== null) this.fileOrNew().path = plainPath(to);
        if (!this.file) return;
        if (!this.hunk && NOTICE.test(line)) this.file.notices?.push(line);
        if (from !== null) this.file.oldPath = plainPath(from);
        const kind = from !== null || to !== null ? 'renamed' : KIND_BY_NOTICE.find(([n]) => line.startsWith(n))?.[1];
        if (kind) this.file.kind = kind;
    }
}
