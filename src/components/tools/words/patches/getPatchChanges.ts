import { defined } from '@/utils/values/defined';
import { fieldsOf, isFields } from '@/utils/values/fields';
import { nonEmptyText, textOf } from '../inputValues';
import { BEGIN_PATCH, parseApplyPatchEnvelope } from './applyPatchEnvelope';
import { getPatchInput, getPatchKindType, getPatchMovePath, type PatchChange, type PatchChanges } from './patchChange';

const recordOf = (value: unknown) => (isFields(value) ? value : undefined);

function normalizeChange(element: PatchChange): PatchChange {
    const type = textOf(element.type) ?? textOf(fieldsOf(element.kind).type);
    const diff = textOf(element.diff);
    const content = typeof element.content === 'string' ? { content: element.content } : undefined;
    return defined({
        kind: recordOf(element.kind) ?? (type ? { type, move_path: null } : undefined),
        diff,
        unified_diff: diff === undefined ? textOf(element.unified_diff) : undefined,
        add: (type === 'add' && content) || recordOf(element.add),
        modify: recordOf(element.modify),
        delete: (type === 'delete' && content) || recordOf(element.delete),
    });
}

export function normalizePatchChangeList(list: readonly unknown[]): PatchChanges | null {
    const changes = new Map<string, PatchChange>();
    for (const element of list.filter(isFields)) {
        const path = nonEmptyText(element.path);
        if (path) changes.set(path, normalizeChange(element));
    }
    return changes.size > 0 ? changes : null;
}

function readChangeMap(record: Record<string, unknown>): PatchChanges | null {
    const entries = Object.entries(record);
    const isSound = entries.length > 0 && entries.every(([, change]) => isFields(change));
    return isSound ? new Map(entries as [string, PatchChange][]) : null;
}

function joinPath(directory: string, path: string): string {
    if (/^(?:\/|[A-Za-z]:[/\\])/.test(path)) return path;
    const isAbsolute = directory.startsWith('/');
    const kept: string[] = [];
    for (const segment of `${directory}/${path}`.split('/')) {
        if (segment === '' || segment === '.') continue;
        if (segment !== '..') kept.push(segment);
        else if (kept.length > 0 && kept.at(-1) !== '..') kept.pop();
        else if (!isAbsolute) kept.push(segment);
    }
    return (isAbsolute ? '/' : '') + kept.join('/');
}

function rebase(changes: PatchChanges, directory: string): PatchChanges {
    return new Map(
        [...changes].map(([path, change]) => {
            const movePath = getPatchMovePath(change);
            const kind = { type: getPatchKindType(change), move_path: movePath ? joinPath(directory, movePath) : null };
            return [joinPath(directory, path), { ...change, kind }];
        }),
    );
}

/**
 * An input may describe its changes in several forms. The first form that is there counts, even if nothing can be read
 * from it.
 */
function readPatchChanges(input: Record<string, unknown>): PatchChanges | null {
    for (const given of [input.changes, input.fileChanges]) {
        if (Array.isArray(given)) return normalizePatchChangeList(given);
        if (isFields(given)) return readChangeMap(given);
    }
    const text = getPatchText(input);
    const changes = text?.startsWith(BEGIN_PATCH) ? parseApplyPatchEnvelope(text) : null;
    const directory = nonEmptyText(input.workdir);
    const rebased = changes && directory ? rebase(changes, directory) : changes;
    // Two spellings of the same path would overwrite each other in the map, and lose all but the last change of that
    // file.
    return rebased?.size === changes?.size ? rebased : null;
}

/**
 * Whether the changes show all that a form says. They do not if a list has odd elements or names a file twice, or if a
 * change holds its content in an unknown way.
 */
function isAllDrawn(changes: PatchChanges, form: unknown): boolean {
    if (Array.isArray(form) && form.length > changes.size) return false;
    return [...changes.values()].every((change) => getPatchInput(change) || getPatchKindType(change) === 'delete');
}

/**
 * What the input says of its changes beyond those that can be drawn. Nobody can tell which of several forms the
 * computer will use, so the person who decides sees them all.
 */
export function getOtherPatchForms(input: unknown): unknown[] {
    const { changes, fileChanges, patch, input: text } = fieldsOf(input);
    const maps = [changes, fileChanges].filter((form) => typeof form === 'object' && form !== null);
    const [first, ...others] = [...maps, ...[patch, text].filter(nonEmptyText)];
    const drawn = getPatchChanges(input);
    const isDrawn = !drawn || isAllDrawn(drawn, first);
    return [...(isDrawn ? [] : [first]), ...others.filter((form) => form !== first)];
}

export const getPatchText = (input: unknown): string | undefined =>
    textOf(fieldsOf(input).patch) ?? textOf(fieldsOf(input).input);

/** Cached by input, since subtitle, label and view all ask at every render. */
const read = new WeakMap<object, PatchChanges | null>();

/** The files that the input of a patch tool changes, whichever form describes them. */
export function getPatchChanges(input: unknown): PatchChanges | null {
    if (!isFields(input)) return null;
    if (!read.has(input)) read.set(input, readPatchChanges(input));
    return read.get(input) ?? null;
}

export const getPatchFiles = (input: unknown): string[] => [...(getPatchChanges(input)?.keys() ?? [])];
