import type { PatchChange, PatchChanges } from './patchChange';

export const BEGIN_PATCH = '*** Begin Patch';
const END_PATCH = '*** End Patch';
const END_OF_FILE = '*** End of File';
const MOVE_TO = '*** Move to: ';
const FILE_HEADER = /^\*\*\* (Add|Delete|Update) File: /;

interface EnvelopeFile {
    verb: string;
    movePath: string | null;
    oldLines: string[];
    newLines: string[];
}

function readHunkLine({ oldLines, newLines }: EnvelopeFile, line: string): void {
    if (line.startsWith('+')) newLines.push(line.slice(1));
    else if (line.startsWith('-')) oldLines.push(line.slice(1));
    else if (!line.startsWith('@@') || (line.startsWith('@@ ') && line.length > 3)) {
        const context = line.startsWith('@@') ? line.slice(3) : line.startsWith(' ') ? line.slice(1) : line;
        oldLines.push(context);
        newLines.push(context);
    }
}

/** Returns false if the line is not allowed in this kind of change. */
function readBodyLine(file: EnvelopeFile, line: string): boolean {
    if (file.verb === 'Delete' || (file.verb === 'Add' && !line.startsWith('+'))) return false;
    readHunkLine(file, line);
    return true;
}

/** Returns false if the directive is not allowed here. */
function readDirective(file: EnvelopeFile | undefined, line: string): boolean {
    if (file?.verb !== 'Update') return false;
    if (!line.startsWith(MOVE_TO) || line.length === MOVE_TO.length) return line === END_OF_FILE;
    file.movePath = line.slice(MOVE_TO.length).trim();
    return true;
}

/** Every line ends: else the last line before an addition would seem to have changed. */
const textOfLines = (lines: string[]): string => lines.map((line) => `${line}\n`).join('');

function changeOf({ verb, movePath, oldLines, newLines }: EnvelopeFile): PatchChange {
    const kind = { type: verb.toLowerCase(), move_path: movePath };
    if (verb === 'Delete') return { kind };
    if (verb === 'Add') return { kind, add: { content: newLines.join('\n') } };
    return { kind, modify: { old_content: textOfLines(oldLines), new_content: textOfLines(newLines) } };
}

/**
 * Returns null if any part of the patch is malformed: half of a patch must not pass for the whole. The texts of an
 * updated file are its hunks joined end to end, not the whole file.
 */
export function parseApplyPatchEnvelope(text: string): PatchChanges | null {
    const lines = text.replaceAll('\r\n', '\n').split('\n');
    const end = lines.indexOf(END_PATCH);
    if (lines[0] !== BEGIN_PATCH || end < 0 || lines.slice(end + 1).some((line) => line.trim())) return null;

    const files = new Map<string, EnvelopeFile>();
    let file: EnvelopeFile | undefined;
    for (const line of lines.slice(1, end)) {
        if (!line.startsWith('*** ') && line !== '***') {
            if (file && !readBodyLine(file, line)) return null;
            continue;
        }
        const header = FILE_HEADER.exec(line);
        if (!header) {
            if (!readDirective(file, line)) return null;
            continue;
        }
        const path = line.slice(header[0].length).trim();
        if (!path || files.has(path)) return null;
        file = { verb: header[1]!, movePath: null, oldLines: [], newLines: [] };
        files.set(path, file);
    }
    return files.size > 0 ? new Map([...files].map(([path, read]) => [path, changeOf(read)])) : null;
}
