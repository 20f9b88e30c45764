/** Turns a table of languages, each with its names parted by blanks, round. */
export function languageByName(namesByLanguage: Record<string, string>): ReadonlyMap<string, string> {
    return new Map(
        Object.entries(namesByLanguage).flatMap(([language, names]) =>
            names.split(' ').map((name) => [name, language] as const),
        ),
    );
}
