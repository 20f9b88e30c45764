/*
 * Finds a file's language from its path alone, without reading the file. The whole name goes
 * before the extension, and null means that neither is known.
 */
import { languageByName } from './languageByName';

/**
 * Names that have no telling extension: "CMakeLists.txt" is found here, while "txt" is not listed
 * below.
 */
const BY_FILE_NAME = languageByName({
    docker: 'dockerfile',
    makefile: 'makefile',
    cmake: 'cmakelists.txt',
    ruby: 'gemfile rakefile',
    ignore: '.gitignore',
    ini: '.npmrc .editorconfig',
});

const BY_EXTENSION = languageByName({
    typescript: 'ts mts cts',
    tsx: 'tsx',
    javascript: 'js mjs cjs',
    jsx: 'jsx',
    json: 'json jsonc json5',
    python: 'py pyi',
    ruby: 'rb',
    go: 'go',
    rust: 'rs',
    java: 'java',
    kotlin: 'kt kts',
    swift: 'swift',
    objectivec: 'm mm',
    c: 'c h',
    cpp: 'cc cpp cxx hpp',
    csharp: 'cs',
    php: 'php',
    bash: 'sh bash zsh fish env',
    powershell: 'ps1',
    sql: 'sql',
    css: 'css',
    scss: 'scss sass',
    less: 'less',
    markup: 'html htm xml svg vue',
    markdown: 'md mdx',
    yaml: 'yml yaml',
    toml: 'toml',
    ini: 'ini cfg',
    dart: 'dart',
    elixir: 'ex exs',
    erlang: 'erl',
    haskell: 'hs',
    lua: 'lua',
    r: 'r',
    scala: 'scala',
    graphql: 'graphql gql',
    protobuf: 'proto',
    hcl: 'tf hcl',
    zig: 'zig',
    nim: 'nim',
    perl: 'pl',
    diff: 'diff patch',
});

/** The language of a file, by its whole name or else by its extension. "diff" and "ignore" have no grammar. */
export function detectLanguage(path: string | null | undefined): string | null {
    if (!path) return null;
    // The lists are searched in lower case, so "Dockerfile" and "MAIN.TS" are found as well.
    const name = path.slice(path.lastIndexOf('/') + 1).toLowerCase();
    const dot = name.lastIndexOf('.');
    // Only the last extension counts: "a.d.ts" gives "ts", and ".env" gives "env". Without the
    // check for a dot, a file called just "go" would pass for one with that extension.
    return BY_FILE_NAME.get(name) ?? (dot < 0 ? undefined : BY_EXTENSION.get(name.slice(dot + 1))) ?? null;
}
