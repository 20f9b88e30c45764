import { languageByName } from './languageByName';

/** Names that people and agents write after a code fence, by the language whose grammar reads them. */
const LANGUAGE_OF_NAME = languageByName({
    javascript: 'js mjs cjs node',
    typescript: 'ts mts cts',
    json: 'jsonc json5 jsonl',
    python: 'py python3',
    ruby: 'rb',
    go: 'golang',
    rust: 'rs',
    kotlin: 'kt kts',
    objectivec: 'objc objective-c',
    c: 'h',
    cpp: 'c++ cc cxx hpp',
    csharp: 'cs c#',
    bash: 'sh shell zsh fish',
    'shell-session': 'console terminal shellsession',
    powershell: 'ps1 pwsh',
    sql: 'mysql postgresql postgres sqlite',
    markup: 'html xml svg vue svelte',
    markdown: 'md mdx',
    yaml: 'yml',
    ini: 'conf cfg properties env dotenv',
    docker: 'dockerfile',
    makefile: 'make mk',
    graphql: 'gql',
    protobuf: 'proto',
    hcl: 'terraform tf',
    elixir: 'ex exs',
    haskell: 'hs',
    perl: 'pl',
    erlang: 'erl',
});

/** The language of the words after a code fence, such as "TS" or "ts title=a.ts", under the name of its grammar. */
export function fenceLanguage(words: string | null): string | null {
    const name = words?.toLowerCase().match(/^[^\s{,:]+/)?.[0];
    return name ? (LANGUAGE_OF_NAME.get(name) ?? name) : null;
}
