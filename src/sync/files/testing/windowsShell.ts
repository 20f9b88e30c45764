import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

interface Outcome {
    exitCode: number;
    stdout: string;
    stderr: string;
}

interface Surroundings {
    cwd: string;
    env: NodeJS.ProcessEnv;
}

/** What keeps the shell from looking for programs in the current folder. */
const SAFE_SEARCH = 'NoDefaultCurrentDirectoryInExePath';
const PROGRAM_ENDINGS = ['.exe', '.bat', '.cmd'];

/**
 * Plays the shell of Windows on a computer that has git and none of a POSIX shell's programs: how it cuts a line into
 * commands, where it looks for their programs, and what it says for itself.
 */
export function runInWindowsShell(line: string, surroundings: Surroundings): Outcome {
    const env = { ...surroundings.env };
    const words = cut(withVariables(line.split(/[\r\n]/, 1)[0]!, env));
    const said = { stdout: '', stderr: '' };
    let at = 0;
    let depth = 0;

    const either = (isRun: boolean): number => {
        let code = all(isRun);
        while (words[at] === '||' || words[at] === '&') {
            const isNextRun = isRun && (words[at] === '&' || code !== 0);
            at++;
            const next = all(isNextRun);
            if (isNextRun) code = next;
        }
        return code;
    };
    const all = (isRun: boolean): number => {
        let code = piped(isRun);
        while (words[at] === '&&') {
            at++;
            const isNextRun = isRun && code === 0;
            const next = piped(isNextRun);
            if (isNextRun) code = next;
        }
        return code;
    };
    const piped = (isRun: boolean): number => {
        const before = said.stdout;
        let code = single(isRun);
        while (words[at] === '|') {
            at++;
            said.stdout = before;
            code = single(isRun);
        }
        return code;
    };
    const single = (isRun: boolean): number => {
        let text = '';
        while (words[at]?.trim() === '') at++;
        if (words[at] === '(') {
            at++;
            depth++;
            const code = either(isRun);
            if (words[at++] !== ')') throw new SyntaxError('A group does not end');
            depth--;
            return code;
        }
        // A parenthesis ends a group wherever it stands, but begins one only in the place of a command.
        while (at < words.length && !/^(?:&&?|\|\|?)$/.test(words[at]!) && !(depth > 0 && words[at] === ')')) {
            text += words[at++];
        }
        const command = text.trimStart();
        if (/^(?:if|for)\b/i.test(command))
            throw new SyntaxError(`${command.slice(0, 20)} was unexpected at this time.`);
        if (!isRun) return 0;
        const outcome = runCommand(command, { ...surroundings, env });
        said.stdout += outcome.stdout;
        said.stderr += outcome.stderr;
        return outcome.exitCode;
    };

    // Nothing of a line is run that cannot be read to its end.
    const read = (isRun: boolean) => {
        [at, depth] = [0, 0];
        return either(isRun);
    };
    try {
        read(false);
    } catch (error) {
        if (error instanceof SyntaxError) return { exitCode: 1, stdout: '', stderr: `${error.message}\r\n` };
        throw error;
    }
    return { exitCode: read(true), ...said };
}

/** Names of variables are replaced before anything else is looked at, also within quotes. */
const withVariables = (line: string, env: NodeJS.ProcessEnv): string =>
    line.replace(/%([^%]+)%/g, (whole, name: string) => env[name] ?? whole);

/** Within quotes nothing else has a meaning, and nothing takes a quote's meaning away. */
const cut = (line: string): string[] =>
    line
        .split(/("[^"]*"?)/)
        .flatMap((part) => (part.startsWith('"') ? [part] : part.split(/(&&?|\|\|?|\(|\))/)))
        .filter((part) => part !== '');

/** The last part sends what a command prints, or what it complains of, to a file. */
const REDIRECTED = /^((?:"[^"]*"|[^">])*?)(\b[12])?>\s*(\S+)\s*$/;

function runCommand(command: string, surroundings: Surroundings): Outcome {
    const [, words = command, stream = '1', file] = REDIRECTED.exec(command) ?? [];
    if (!file) return runProgram(words, surroundings);
    const path = join(surroundings.cwd, file);
    if (!existsSync(dirname(path)) || file.startsWith('/')) return failed('The system cannot find the path specified.');
    const outcome = runProgram(words, surroundings);
    const said = stream === '1' ? 'stdout' : 'stderr';
    writeFileSync(path, outcome[said]);
    return { ...outcome, [said]: '' };
}

const failed = (stderr: string): Outcome => ({ exitCode: 1, stdout: '', stderr: `${stderr}\r\n` });

function runProgram(command: string, { cwd, env }: Surroundings): Outcome {
    const [name] = /^[^\s"]*/.exec(command)!;
    const rest = command.slice(name.length + 1);
    if (name === 'echo') return { exitCode: 0, stdout: `${rest}\r\n`, stderr: '' };
    if (name === 'set') {
        const [variable, value] = rest.split(/=(.*)/s);
        env[variable!] = value;
        return { exitCode: 0, stdout: '', stderr: '' };
    }
    const own = !env[SAFE_SEARCH] && PROGRAM_ENDINGS.map((end) => join(cwd, name + end)).find(existsSync);
    if (own) return runInWindowsShell(readFileSync(own, 'utf8'), { cwd, env });
    if (name === 'git') {
        const { status, stdout, stderr } = spawnSync(name, wordsOf(rest), { cwd, env, encoding: 'utf8' });
        return { exitCode: status ?? 1, stdout, stderr };
    }
    return failed(`'${name}' is not recognized as an internal or external command,\r\noperable program or batch file.`);
}

/** A program cuts its words by itself. A "\" means something only before a quote. */
function wordsOf(text: string): string[] {
    const words: string[] = [];
    let isQuoted = false;
    let word: string | undefined;
    for (const [part] of text.matchAll(/\\*"|\\+|\s|[^\\"\s]+/g)) {
        if (part.endsWith('"')) {
            const slashes = part.length - 1;
            word = (word ?? '') + '\\'.repeat(slashes / 2);
            if (slashes % 2 === 1) word += '"';
            else isQuoted = !isQuoted;
        } else if (isQuoted || part.trim()) word = (word ?? '') + part;
        else if (word !== undefined) {
            words.push(word);
            word = undefined;
        }
    }
    return word === undefined ? words : [...words, word];
}
