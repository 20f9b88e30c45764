/*
 * Makes tools that read, edit and run commands in a scratch folder, and describes each call in the
 * form its harness uses. Making a tool fixes its name and input, which go into the transcript
 * before anything happens; the work itself waits in `perform`, so a refused call changes nothing.
 * The input is only what clients see, and `perform` works from its own captured values. `kind`
 * tells the permission check how to treat the call.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { relative } from 'node:path';
import type { Harness } from '@/constants/harnesses';
import type { ScratchArea } from '../scratch/scratchArea';
import { runShell } from '../scratch/shell';
import type { ToolOutcome } from './dialect';

/** What a call does to the computer; the permission mode decides by it whether the user is asked. */
export type ToolKind = 'read' | 'edit' | 'run' | 'question';

export interface Tool {
    name: string;
    kind: ToolKind;
    input: Record<string, unknown>;
    title?: string;
    description?: string;
    /** The name under which "don't ask again" remembers the tool. If missing, the tool's own name. */
    rule?: string;
    perform(): Promise<ToolOutcome> | ToolOutcome;
}

/** A tool with a given outcome, which does nothing: for transcripts that show a call without touching the disk. */
export function finishedTool(
    name: string,
    input: Record<string, unknown>,
    outcome: string | ToolOutcome,
    kind: ToolKind = 'read',
): Tool {
    // With the default kind `read` the mode check lets the call through unasked; `question` makes
    // it reach the user in any mode.
    return { name, kind, input, perform: () => (typeof outcome === 'string' ? { text: outcome } : outcome) };
}

/** The three tools with which an agent really works in the scratch area, each named and written as its harness does. */
export class Toolbox {
    constructor(
        private readonly area: ScratchArea,
        private readonly harness: Harness,
        private readonly folder: string,
    ) {}

    read(path: string): Tool {
        const file = this.area.asWritten(path, this.folder);
        const { name, input } = this.readingCall(file);
        return { name, kind: 'read', input, perform: () => ({ text: readFileSync(file, 'utf8') }) };
    }

    /** A command that changes nothing. */
    look(command: string, description: string): Tool {
        // `kind` must come after the spread to replace `run`. It only declares that the command is
        // harmless; nothing here checks it, so callers must pass commands that write nothing.
        return { ...this.run(command, description), kind: 'read' };
    }

    run(command: string, description: string): Tool {
        return {
            ...this.runningCall(command, description),
            kind: 'run',
            description,
            rule: `Bash(${command})`,
            perform: async () => {
                const { stdout, stderr, success } = await runShell(this.area, command, this.folder);
                // The text puts all of stdout before stderr, so their original interleaving is
                // lost; the structured result keeps them apart.
                return { text: stdout + stderr, structured: { stdout, stderr }, isError: !success };
            },
        };
    }

    /** Replaces the last occurrence of `before`. */
    edit(path: string, before: string, after: string): Tool {
        const file = this.area.asWritten(path, this.folder);
        return {
            ...this.editingCall(file, before, after),
            kind: 'edit',
            perform: () => {
                // The file is read when the tool runs, not when it is made, so changes in between
                // are kept. If the text has gone by then, the outcome is an error and nothing is
                // written.
                const content = readFileSync(file, 'utf8');
                const at = content.lastIndexOf(before);
                if (at < 0) return { text: 'The text to replace was not found.', isError: true };
                // Joining slices inserts `after` literally, whereas `String.replace` would
                // interpret patterns such as `$&` in it.
                writeFileSync(file, content.slice(0, at) + after + content.slice(at + before.length));
                return { text: `The file ${file} has been updated.` };
            },
        };
    }

    /** Adds a line at the end of a file, and makes the file when there is none. */
    addLine(path: string, line: string): Tool {
        const file = this.area.asWritten(path, this.folder);
        // Whether this is an edit or a new file is settled now, because the call's input has to
        // show it before `perform` runs.
        if (existsSync(file)) {
            // Appending is an edit of the last line: for `a\nb\n` and the line `c`, `b` is
            // replaced by `b\nc`, which gives `a\nb\nc\n`. Only whitespace follows that line, so
            // its last occurrence is the right one even if the same text stands earlier. A file
            // with nothing but whitespace yields an empty string and is written anew below.
            const last = readFileSync(file, 'utf8').trimEnd().split('\n').at(-1)!;
            if (last) return this.edit(path, last, `${last}\n${line}`);
        }
        return {
            ...this.editingCall(file, '', `${line}\n`),
            kind: 'edit',
            perform: () => {
                writeFileSync(file, `${line}\n`);
                return { text: `File created at ${file}.` };
            },
        };
    }

    private readingCall(file: string): Pick<Tool, 'name' | 'input'> {
        if (this.harness === 'codex') {
            // The command shows the path relative to the working folder, whereas `perform` reads
            // the file directly and never runs `cat`.
            const cmd = `cat ${relative(this.folder, file)}`;
            return codexCommand(cmd, [{ type: 'read', name: relative(this.folder, file), cmd }]);
        }
        if (this.harness === 'gemini') return { name: 'read', input: { locations: [{ path: file }] } };
        return { name: 'Read', input: { file_path: file } };
    }

    private runningCall(command: string, description: string): Pick<Tool, 'name' | 'input'> {
        if (this.harness === 'codex') return codexCommand(command);
        if (this.harness === 'gemini') {
            const title = `${command} [current working directory ${this.folder}] (${description})`;
            return { name: 'execute', input: { toolCall: { title } } };
        }
        return { name: 'Bash', input: { command } };
    }

    private editingCall(file: string, before: string, after: string): Pick<Tool, 'name' | 'input'> {
        if (this.harness === 'codex') {
            // An empty `before` means that the file is created, which is how `addLine` asks for
            // the form of a new file.
            const change = before
                ? { kind: { type: 'update' }, modify: { old_content: before, new_content: after } }
                : { kind: { type: 'add' }, add: { content: after } };
            return { name: 'CodexPatch', input: { changes: { [file]: change } } };
        }
        if (this.harness === 'gemini') {
            const content = [{ path: file, oldText: before, newText: after }];
            return { name: 'edit', input: { toolCall: { content } } };
        }
        if (!before) return { name: 'Write', input: { file_path: file, content: after } };
        return { name: 'Edit', input: { file_path: file, old_string: before, new_string: after } };
    }
}

function codexCommand(command: string, parsed?: unknown[]): Pick<Tool, 'name' | 'input'> {
    // Spreading undefined adds no key, so `parsed_cmd` appears only for calls that pass it, as
    // reads do.
    const input = { command: ['bash', '-lc', command], ...(parsed && { parsed_cmd: parsed }) };
    return { name: 'CodexBash', input };
}
