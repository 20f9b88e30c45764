/** Turns a table of languages with their names, separated by blanks, into a map from each name to its language. */
export function languageByName(namesByLanguage: Record<string, string>): ReadonlyMap<string, string> {
    return new Map(
        Object.entries(namesByLanguage).flatMap(([language, names]) =>
            names.split(' ').map((name) => [name, language] as const),
        ),
    );
}
