/** What a caught value says, or the fallback when it is no error. */
export function errorMessage(error: unknown, fallback = 'Unknown error'): string {
    return error instanceof Error ? error.message : fallback;
}
