/** Quotes a path, so that a shell takes it as one argument and changes nothing in it. */
export function quoteShellPath(path: string): string {
    return `"${path.replace(/[\\"$`]/g, '\\$&')}"`;
}
