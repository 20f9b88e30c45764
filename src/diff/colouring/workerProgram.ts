/** What runs on the background runtime. scripts/syntaxProgram.cjs bundles it, with all grammars, into one text. */
import { hasGrammar } from '../syntax/grammars';
import { highlightHunk } from '../syntax/highlightHunk';
import { countRuns, MAX_SYNTAX_RUNS, type SyntaxInput, type SyntaxResult } from './job';

function colour({ language, lines }: SyntaxInput): SyntaxResult {
    // The runtime on the phone may have no finer clock.
    const start = Date.now();
    const runs = hasGrammar(language) ? highlightHunk(lines, language) : null;
    const computeMs = Date.now() - start;
    if (runs && countRuns(runs) <= MAX_SYNTAX_RUNS) return { status: 'highlighted', runs, computeMs };
    return { status: runs ? 'limited' : 'unsupported', runs: lines.map(() => []), computeMs };
}

/** The job takes JSON and returns JSON. */
export function createDiffSyntax(): (input: string) => string {
    return (input) => JSON.stringify(colour(JSON.parse(input)));
}
