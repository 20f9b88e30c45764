export const BOT_NAME_MAX_LENGTH = 256;

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what a name must not hold
const controlCharacters = /[\u0000-\u001f\u007f]/g;

/** What to tell the user of a name, or null when it is good. Blanks around it do not count. */
export function describeBotNameProblem(name: string): string | null {
    const trimmed = name.trim();
    if (trimmed === '') return 'Give the bot a name';
    if (trimmed.length > BOT_NAME_MAX_LENGTH) return `A bot's name is at most ${BOT_NAME_MAX_LENGTH} characters`;
    if (trimmed.search(controlCharacters) >= 0) {
        return "A bot's name cannot contain line breaks or control characters";
    }
    return null;
}

export function isValidBotName(name: string): boolean {
    return describeBotNameProblem(name) === null;
}

/** Cleans a name while it is typed or pasted. */
export function sanitizeBotName(name: string): string {
    return name.replace(controlCharacters, ' ').slice(0, BOT_NAME_MAX_LENGTH);
}

/** Four faces to choose from: each is drawn from its seed. */
export function rollBotFaceSeeds(): string[] {
    return Array.from({ length: 4 }, () => Math.random().toString(36).slice(2, 10).padEnd(8, '0'));
}
