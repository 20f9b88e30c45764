/** The first text that is not blank. It keeps the blanks around it. */
export function firstPresent(...texts: (string | null | undefined)[]): string | undefined {
    return texts.find((text) => typeof text === 'string' && text.trim() !== '') ?? undefined;
}
