/** The name of a file or folder, on any system; empty for a root. */
export function lastPathSegment(path: string): string {
    return path.split(/[/\\]/).findLast((segment) => segment !== '') ?? '';
}
