import { fieldsOf, textOrEmpty } from '@/utils/values/fields';

/** Before what a call has put out, Codex writes figures. Only they tell that a command has failed, or goes on. */
const FIGURES =
    /^(?:(?:Chunk ID|Wall time|Exit code|Process|Original token count|Total output lines|Script)\b.*\n){1,8}Output:(?:\n|$)/;
const EXIT_CODE = /^(?:Exit code:|Process exited with code) (-?\d+)/m;
const GOES_ON = /^(?:Process running with|Script running with) .+/m;
const SCRIPT_FAILED = /^Script failed/m;
/** What Codex says itself where nothing has run. */
const HAS_NOT_RUN = /^(?:(?:apply_patch verification|exec_command|write_stdin) failed|aborted by user after)\b/;

export interface CodexResult {
    content: unknown;
    hasFailed: boolean;
}

/** What a program ends with when it is interrupted, which is how agents end a server. */
const INTERRUPTED = 130;

/** A search that finds nothing ends with 1, and prints nothing. */
const isFailure = (code: unknown, printed: string): boolean =>
    typeof code === 'number' && code !== 0 && code !== INTERRUPTED && !(code === 1 && printed.trim() === '');

/** What a call has put out, without the wrappings of Codex's versions. Any other result stays as it is. */
export function readCodexResult(result: unknown): CodexResult {
    if (typeof result === 'string') {
        return readFigures(result) ?? readJson(result) ?? { content: result, hasFailed: HAS_NOT_RUN.test(result) };
    }
    if (Array.isArray(result)) {
        const [first, ...blocks] = result;
        const head = readFigures(textOrEmpty(fieldsOf(first).text));
        return head?.content === '' ? { ...head, content: blocks } : { content: result, hasFailed: false };
    }
    const { success, isError, exit_code: code, stdout, stderr, Ok: answer, Err: refusal } = fieldsOf(result);
    if (answer !== undefined) return { content: answer, hasFailed: fieldsOf(answer).isError === true };
    if (refusal !== undefined) return { content: refusal, hasFailed: true };
    const hasFailed = isFailure(code, textOrEmpty(stdout) + textOrEmpty(stderr));
    return { content: result, hasFailed: hasFailed || success === false || isError === true };
}

function readFigures(text: string): CodexResult | undefined {
    const figures = FIGURES.exec(text)?.[0];
    if (figures === undefined) return undefined;
    const stdout = text.slice(figures.length);
    const note = GOES_ON.exec(figures)?.[0];
    const code = Number(EXIT_CODE.exec(figures)?.[1] ?? 0);
    return {
        content: note ? { stdout, note } : stdout,
        hasFailed: isFailure(code, stdout) || SCRIPT_FAILED.test(figures),
    };
}

/** A command may print such a text too, but without the exit code. */
function readJson(text: string): CodexResult | undefined {
    if (!text.startsWith('{"output":')) return undefined;
    try {
        const { output, metadata } = fieldsOf(JSON.parse(text));
        const { exit_code: code } = fieldsOf(metadata);
        return typeof output === 'string' && code !== undefined
            ? { content: output, hasFailed: isFailure(code, output) }
            : undefined;
    } catch {
        return undefined;
    }
}
