/** One argument for a shell, unchanged by it. */
export function quoteShellPath(path: string): string {
    return `"${path.replace(/[\\"$`]/g, '\\$&')}"`;
}
