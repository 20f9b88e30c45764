/**
 * Tells from a file's name, and if need be from its text, how the file can be shown. The
 * lower-case extension is looked up in one table for binary formats and in another for the
 * language of the text. Where the name settles nothing, `looksBinary` judges the content by its
 * zero and control characters.
 */
const BINARY_EXTENSIONS = new Set(
    [
        'png jpg jpeg gif bmp ico',
        'mp4 avi mov wmv flv webm mp3 wav flac aac ogg',
        'pdf doc docx xls xlsx ppt pptx',
        'zip tar gz rar 7z exe dmg deb rpm',
        'woff woff2 ttf otf db sqlite sqlite3',
    ].flatMap((group) => group.split(' ')),
);

const LANGUAGES = new Map(
    Object.entries({
        javascript: ['js', 'jsx'],
        typescript: ['ts', 'tsx'],
        python: ['py'],
        html: ['html', 'htm'],
        css: ['css'],
        json: ['json'],
        markdown: ['md'],
        xml: ['xml', 'svg'],
        yaml: ['yaml', 'yml'],
        bash: ['sh', 'bash'],
        sql: ['sql'],
        go: ['go'],
        rust: ['rust', 'rs'],
        java: ['java'],
        c: ['c'],
        cpp: ['cpp', 'cc', 'cxx'],
        php: ['php'],
        ruby: ['rb'],
        swift: ['swift'],
        kotlin: ['kt'],
    }).flatMap(([language, extensions]) => extensions.map((extension) => [extension, language] as const)),
);

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is counted
const CONTROL_CHARACTERS = /[\x01-\x08\x0b\x0c\x0e-\x1f]+/g;

/**
 * Without a dot, `lastIndexOf` gives -1 and the whole path counts as the extension, so a file
 * named `bash` is found as bash.
 */
const extensionOf = (path: string) => path.slice(path.lastIndexOf('.') + 1).toLowerCase();

export const hasBinaryExtension = (path: string): boolean => BINARY_EXTENSIONS.has(extensionOf(path));

export const languageOfFile = (path: string): string | null => LANGUAGES.get(extensionOf(path)) ?? null;

/**
 * Tabs, line feeds, carriage returns and zero characters are not counted.
 */
export const controlCharactersIn = (text: string): number => text.length - text.replace(CONTROL_CHARACTERS, '').length;

/**
 * Whether the text has any zero character, or more than a tenth of control characters. The caller may have counted
 * those already.
 */
export function looksBinary(text: string, controlCharacters = controlCharactersIn(text)): boolean {
    // One control character in ten is still text, as 10 > 10 is false; two in ten are binary. An
    // empty text is not binary.
    return text.includes('\0') || controlCharacters * 10 > text.length;
}
