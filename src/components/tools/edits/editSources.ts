import { fieldsOf } from '@/utils/values/fields';
import { getEditPieces } from '../words/editPieces';
import { listOf, nonEmptyText, textOf } from '../words/inputValues';
import { getPatchInput, getPatchKindType, getPatchMovePath, type PatchChange } from '../words/patches/patchChange';
import { materializeUnifiedDiffPatch, parseUnifiedDiff } from '../words/patches/unifiedDiff';

/** A piece of a file's text and the text that replaces it, either once or wherever the old text occurs. */
export interface Replacement {
    oldText?: string;
    newText?: string;
    fileName?: string;
    replacesAll?: boolean;
}

/** Gemini's edit comes in three forms; the first that is there counts. */
export function readGeminiEdits(input: unknown): Replacement[] {
    const own = fieldsOf(input);
    const pieces = getEditPieces(own);
    const read = ({ oldText, newText, path }: Record<string, unknown>): Replacement => ({
        oldText: nonEmptyText(oldText),
        newText: nonEmptyText(newText),
        fileName: nonEmptyText(path),
    });
    if (pieces.length > 0) return pieces.map(read);
    const { oldText, newText, fileName } = read(own);
    return [
        {
            oldText: oldText ?? nonEmptyText(own.old_string),
            newText: newText ?? nonEmptyText(own.new_string),
            fileName: fileName ?? nonEmptyText(own.file_path),
        },
    ];
}

/** Whether a call describes its edit in more than one form. Nobody can tell which of them the computer will use. */
export function hasSeveralEditForms(input: unknown): boolean {
    const { toolCall, input: list, ...own } = fieldsOf(input);
    const forms = [
        listOf(fieldsOf(toolCall).content).length > 0,
        listOf(list).length > 0,
        [own.oldText, own.newText, own.old_string, own.new_string].some(nonEmptyText),
    ];
    return forms.filter(Boolean).length > 1;
}

/**
 * The texts of an edit are cut out of a file, where a line break follows their last line. Without that line break, an
 * unchanged last line would count as changed as soon as the agent adds another line after it.
 */
export function asPieces({ oldText = '', newText = '' }: Replacement): { oldText: string; newText: string } {
    const areCut = oldText && newText && !oldText.endsWith('\n') && !newText.endsWith('\n');
    return areCut ? { oldText: `${oldText}\n`, newText: `${newText}\n` } : { oldText, newText };
}

export function readUnifiedDiff(input: unknown): { patch: string; path?: string } | undefined {
    const { unified_diff: patch, path, filePath } = fieldsOf(input);
    if (typeof patch !== 'string') return undefined;
    return { patch, path: textOf(path) ?? textOf(filePath) ?? parseUnifiedDiff(patch).fileName };
}

export type DiffSource = { patch: string } | { oldText: string; newText: string };

/** Undefined for a change without content, as a deletion may be. */
export function getPatchFileSource(file: string, change: PatchChange): DiffSource | undefined {
    const input = getPatchInput(change);
    if (input?.kind === 'patch')
        return { patch: materializeUnifiedDiffPatch(input.patch, file, getPatchKindType(change)) };
    return input?.oldText || input?.newText ? asPieces(input) : undefined;
}

export function getPatchFileKind(change: PatchChange): 'added' | 'deleted' | 'renamed' | 'modified' {
    if (getPatchMovePath(change)) return 'renamed';
    const type = getPatchKindType(change);
    return type === 'add' ? 'added' : type === 'delete' ? 'deleted' : 'modified';
}
