import { fieldsOf } from '@/utils/values/fields';
import { textOf } from '../inputValues';

/** One file's change. Agents spell it in many ways, and its fields may hold anything: read it through this file. */
export type PatchChange = Readonly<Record<string, unknown>>;

/** By path, in the order in which the changes were given. */
export type PatchChanges = ReadonlyMap<string, PatchChange>;

/** What a diff can be drawn from. The patch may consist of bare hunks, without a file header. */
type PatchInput = { kind: 'patch'; patch: string } | { kind: 'pair'; oldText: string; newText: string };

export const getPatchKindType = (change: PatchChange): string | undefined =>
    textOf(fieldsOf(change.kind).type) ?? textOf(change.type);

export const getPatchMovePath = (change: PatchChange): string | undefined =>
    textOf(fieldsOf(change.kind).move_path) ?? textOf(change.move_path);

export const looksLikeUnifiedDiff = (text: string): boolean => /^(?:--- |diff --git )|(?:^|\n)@{2,} -/.test(text);

const pair = (oldText: unknown, newText: unknown): PatchInput => ({
    kind: 'pair',
    oldText: textOf(oldText) ?? '',
    newText: textOf(newText) ?? '',
});

const anyText = (...values: unknown[]) => values.some((value) => typeof value === 'string');

export function getPatchInput(change: PatchChange): PatchInput | null {
    const type = getPatchKindType(change);
    const diff = textOf(change.diff) ?? textOf(change.unified_diff);
    if (diff !== undefined) {
        if (looksLikeUnifiedDiff(diff)) return { kind: 'patch', patch: diff };
        return type === 'delete' ? pair(diff, '') : pair('', diff);
    }
    if (change.modify) return pair(fieldsOf(change.modify).old_content, fieldsOf(change.modify).new_content);
    if (anyText(change.oldContent, change.newContent)) return pair(change.oldContent, change.newContent);
    if (anyText(change.old_content, change.new_content)) return pair(change.old_content, change.new_content);
    if (change.add) return pair('', fieldsOf(change.add).content);
    if (type === 'add' && anyText(change.content)) return pair('', change.content);
    if (change.delete) return pair(fieldsOf(change.delete).content, '');
    if (type === 'delete' && anyText(change.content)) return pair(change.content, '');
    return null;
}
