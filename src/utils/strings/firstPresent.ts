/** The first text that says anything, as it was written. */
export function firstPresent(...texts: (string | null | undefined)[]): string | undefined {
    return texts.find((text) => typeof text === 'string' && text.trim() !== '') ?? undefined;
}
