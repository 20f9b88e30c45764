import { execFileSync } from 'node:child_process';

interface Outcome {
    exitCode: number;
    stdout: string;
}

const UNKNOWN: Outcome = { exitCode: 1, stdout: '' };

/**
 * Plays the shell of Windows on a computer that has git and none of a POSIX shell's programs: how it cuts a line into
 * commands, and what it prints for `echo`.
 */
export function runInWindowsShell(line: string, options: { cwd: string; env: NodeJS.ProcessEnv }): Outcome {
    const words = cut(line);
    let at = 0;
    let depth = 0;

    const either = (isRun: boolean): Outcome => {
        let outcome = all(isRun);
        while (words[at] === '||') {
            at++;
            const next = all(isRun && outcome.exitCode !== 0);
            if (isRun && outcome.exitCode !== 0) outcome = { ...next, stdout: outcome.stdout + next.stdout };
        }
        return outcome;
    };
    const all = (isRun: boolean): Outcome => {
        let outcome = piped(isRun);
        while (words[at] === '&&') {
            at++;
            const next = piped(isRun && outcome.exitCode === 0);
            if (isRun && outcome.exitCode === 0) outcome = { ...next, stdout: outcome.stdout + next.stdout };
        }
        return outcome;
    };
    const piped = (isRun: boolean): Outcome => {
        let outcome = single(isRun);
        while (words[at] === '|') {
            at++;
            outcome = single(isRun);
        }
        return outcome;
    };
    const single = (isRun: boolean): Outcome => {
        let text = '';
        while (words[at]?.trim() === '') at++;
        if (words[at] === '(') {
            at++;
            depth++;
            const outcome = either(isRun);
            if (words[at++] !== ')') throw new SyntaxError('A group does not end');
            depth--;
            return outcome;
        }
        // A parenthesis ends a group wherever it stands, but begins one only in the place of a command.
        while (at < words.length && !['&&', '||', '|'].includes(words[at]!) && !(depth > 0 && words[at] === ')')) {
            text += words[at++];
        }
        const command = text.trim();
        if (/^(if|for)\b/i.test(command)) throw new SyntaxError(`${command.slice(0, 20)} was unexpected`);
        return isRun ? runCommand(text.trimStart(), options) : UNKNOWN;
    };

    try {
        return either(true);
    } catch (error) {
        // Nothing of a line is run that cannot be read to its end.
        if (error instanceof SyntaxError) return UNKNOWN;
        throw error;
    }
}

/** Within quotes nothing has a meaning, and nothing takes a quote's meaning away. */
const cut = (line: string): string[] =>
    line
        .split(/("[^"]*"?)/)
        .flatMap((part) => (part.startsWith('"') ? [part] : part.split(/(&&|\|\||\||\(|\))/)))
        .filter((part) => part !== '');

function runCommand(command: string, options: { cwd: string; env: NodeJS.ProcessEnv }): Outcome {
    if (command.startsWith('echo ')) return { exitCode: 0, stdout: `${command.slice('echo '.length)}\r\n` };
    if (!command.startsWith('git ') || command.includes('/dev/null')) return UNKNOWN;
    try {
        return {
            exitCode: 0,
            stdout: execFileSync('sh', ['-c', command], { ...options, encoding: 'utf8', stdio: 'pipe' }),
        };
    } catch (error) {
        return { exitCode: (error as { status?: number }).status ?? 1, stdout: '' };
    }
}
