import { fieldsOf } from '@/utils/values/fields';
import { listOf, nonEmptyText, textOf } from '../words/inputValues';
import { getPatchInput, getPatchKindType, getPatchMovePath, type PatchChange } from '../words/patches/patchChange';
import { materializeUnifiedDiffPatch, parseUnifiedDiff } from '../words/patches/unifiedDiff';

/** Gemini's edit comes in three forms; the first that is there counts. */
export function readGeminiEdit(input: unknown): { oldText?: string; newText?: string; fileName?: string } {
    const own = fieldsOf(input);
    const nested = listOf(fieldsOf(own.toolCall).content)[0] || listOf(own.input)[0];
    const read = (key: string, otherKey: string) =>
        nested ? nonEmptyText(fieldsOf(nested)[key]) : (nonEmptyText(own[key]) ?? nonEmptyText(own[otherKey]));
    return {
        oldText: read('oldText', 'old_string'),
        newText: read('newText', 'new_string'),
        fileName: read('path', 'file_path'),
    };
}

export function readUnifiedDiff(input: unknown): { patch: string; path?: string } | undefined {
    const { unified_diff: patch, path, filePath } = fieldsOf(input);
    if (typeof patch !== 'string') return undefined;
    return { patch, path: textOf(path) ?? textOf(filePath) ?? parseUnifiedDiff(patch).fileName };
}

export type DiffSource = { patch: string } | { oldText: string; newText: string };

/** Nothing for a change that tells no content, as a deletion may. */
export function getPatchFileSource(file: string, change: PatchChange): DiffSource | undefined {
    const input = getPatchInput(change);
    if (input?.kind === 'patch')
        return { patch: materializeUnifiedDiffPatch(input.patch, file, getPatchKindType(change)) };
    return input?.oldText || input?.newText ? { oldText: input.oldText, newText: input.newText } : undefined;
}

export function getPatchFileKind(change: PatchChange): 'added' | 'deleted' | 'renamed' | 'modified' {
    if (getPatchMovePath(change)) return 'renamed';
    const type = getPatchKindType(change);
    return type === 'add' ? 'added' : type === 'delete' ? 'deleted' : 'modified';
}
