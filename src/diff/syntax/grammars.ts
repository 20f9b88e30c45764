/*
 * Loads Prism and its grammars on demand and hands them out by language name. Asking for a grammar
 * first runs its loader, which loads the core, then the grammars it builds on, then its own file.
 * Grammar files return nothing useful: they add themselves to the languages of the one global
 * Prism, where they are looked up afterwards. Both the core and the set of attempted names last as
 * long as the module.
 */
import type { Grammar } from 'prismjs';

interface Highlighter {
    languages: Record<string, Grammar | undefined>;
    tokenize: typeof import('prismjs').tokenize;
}

/**
 * The grammar files find the highlighter in this global. Without `manual` it would colour the browser's page by itself.
 */
const host = globalThis as unknown as { Prism?: Highlighter | { manual: true; disableWorkerMessageHandler: true } };

/**
 * Stays undefined until a listed language is first asked for, or text is tokenized.
 */
let highlighter: Highlighter | undefined;
function loadHighlighter(): Highlighter {
    if (!highlighter) {
        // The core reads these settings while it is being loaded, so they must be in place before
        // the require.
        host.Prism = { manual: true, disableWorkerMessageHandler: true };
        highlighter = require('prismjs/components/prism-core') as Highlighter;
    }
    // Grammar files reach Prism by its global name when they run, so the global is set to this
    // instance on every call, even if other code has replaced it.
    host.Prism = highlighter;
    return highlighter;
}

/**
 * Many grammars extend this one, so it must run before them. A module runs once, so further
 * requires cost next to nothing.
 */
const clike = () => require('prismjs/components/prism-clike');

/** What loads each language. Every path stands written out, because the bundler follows only those. */
const LOADERS: Record<string, () => void> = {
    javascript: () => {
        clike();
        require('prismjs/components/prism-javascript');
    },
    // JSX mixes tags into JavaScript, and its grammar is built from both, so they have to be there
    // first.
    jsx: () => {
        loadGrammar('javascript');
        require('prismjs/components/prism-markup');
        require('prismjs/components/prism-jsx');
    },
    typescript: () => {
        loadGrammar('javascript');
        require('prismjs/components/prism-typescript');
    },
    // Both calls lead to "javascript", but the second finds it already attempted and returns at
    // once.
    tsx: () => {
        loadGrammar('jsx');
        loadGrammar('typescript');
        require('prismjs/components/prism-tsx');
    },
    json: () => require('prismjs/components/prism-json'),
    python: () => require('prismjs/components/prism-python'),
    ruby: () => {
        clike();
        require('prismjs/components/prism-ruby');
    },
    go: () => {
        clike();
        require('prismjs/components/prism-go');
    },
    rust: () => require('prismjs/components/prism-rust'),
    java: () => {
        clike();
        require('prismjs/components/prism-java');
    },
    kotlin: () => {
        clike();
        require('prismjs/components/prism-kotlin');
    },
    swift: () => require('prismjs/components/prism-swift'),
    objectivec: () => {
        loadGrammar('c');
        require('prismjs/components/prism-objectivec');
    },
    c: () => {
        clike();
        require('prismjs/components/prism-c');
    },
    // Loads a chain: "cpp" asks for "c", which in turn loads the C-like base.
    cpp: () => {
        loadGrammar('c');
        require('prismjs/components/prism-cpp');
    },
    csharp: () => {
        clike();
        require('prismjs/components/prism-csharp');
    },
    php: () => {
        require('prismjs/components/prism-markup-templating');
        require('prismjs/components/prism-php');
    },
    bash: () => require('prismjs/components/prism-bash'),
    'shell-session': () => {
        loadGrammar('bash');
        require('prismjs/components/prism-shell-session');
    },
    powershell: () => require('prismjs/components/prism-powershell'),
    sql: () => require('prismjs/components/prism-sql'),
    css: () => require('prismjs/components/prism-css'),
    scss: () => {
        loadGrammar('css');
        require('prismjs/components/prism-scss');
    },
    less: () => {
        loadGrammar('css');
        require('prismjs/components/prism-less');
    },
    markup: () => require('prismjs/components/prism-markup'),
    markdown: () => {
        loadGrammar('markup');
        require('prismjs/components/prism-markdown');
    },
    yaml: () => require('prismjs/components/prism-yaml'),
    toml: () => require('prismjs/components/prism-toml'),
    ini: () => require('prismjs/components/prism-ini'),
    docker: () => require('prismjs/components/prism-docker'),
    makefile: () => require('prismjs/components/prism-makefile'),
    cmake: () => require('prismjs/components/prism-cmake'),
    graphql: () => require('prismjs/components/prism-graphql'),
    protobuf: () => {
        clike();
        require('prismjs/components/prism-protobuf');
    },
    hcl: () => require('prismjs/components/prism-hcl'),
    dart: () => {
        clike();
        require('prismjs/components/prism-dart');
    },
    lua: () => require('prismjs/components/prism-lua'),
    elixir: () => require('prismjs/components/prism-elixir'),
    // Scala's grammar extends that of Java, which brings the C-like base with it.
    scala: () => {
        loadGrammar('java');
        require('prismjs/components/prism-scala');
    },
    haskell: () => require('prismjs/components/prism-haskell'),
    perl: () => require('prismjs/components/prism-perl'),
    r: () => require('prismjs/components/prism-r'),
    zig: () => require('prismjs/components/prism-zig'),
    nim: () => require('prismjs/components/prism-nim'),
    erlang: () => require('prismjs/components/prism-erlang'),
};

/**
 * Holds the names that loaded as well as those that failed.
 */
const attempted = new Set<string>();

/** Loads a language at its first use. One that fails to load is not tried again: its code stays plain. */
export function loadGrammar(language: string): void {
    // Object.hasOwn keeps a name such as "constructor" from being found on the prototype. Unknown
    // names are not remembered, so the set grows no larger than the list of loaders.
    if (attempted.has(language) || !Object.hasOwn(LOADERS, language)) return;
    // Marked before the attempt, so that a loader that throws is not run again.
    attempted.add(language);
    try {
        // The core must come first, since a grammar file fails without the global. A nested
        // loadGrammar catches its own error, so the outer loader goes on to its next line.
        loadHighlighter();
        LOADERS[language]?.();
    } catch {
        // The language has no grammar, or only the parts that loaded.
    }
}

export function findGrammar(language: string): Grammar | undefined {
    loadGrammar(language);
    // The highlighter is still undefined if no listed language was asked for or the core did not
    // load. A grammar file may also register other names: "html" is found once "markup" has been
    // loaded.
    return highlighter && Object.hasOwn(highlighter.languages, language) ? highlighter.languages[language] : undefined;
}

/**
 * Not a mere lookup: the first question about a language loads its grammar.
 */
export function hasGrammar(language: string): boolean {
    return findGrammar(language) !== undefined;
}

export function tokenize(text: string, grammar: Grammar): ReturnType<Highlighter['tokenize']> {
    // Runs the tokenizer alone, without the hooks that Prism's own highlight() calls around it.
    // The result is a list of plain strings and tokens, which may be nested.
    return loadHighlighter().tokenize(text, grammar);
}
