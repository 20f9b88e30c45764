/**
 * What a log may hold of a failed sign-in or pairing: its name, its message and the server's status. The error itself
 * may carry the request, and with it keys, tokens or a proof that somebody could send again.
 */
export function summarizeError(error: unknown): string {
    if (!(error instanceof Error)) return 'Unknown error';
    const { status } = error as { status?: unknown };
    return `${error.name}: ${error.message}${typeof status === 'number' ? ` (status ${status})` : ''}`;
}
