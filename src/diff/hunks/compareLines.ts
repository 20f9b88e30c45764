import { diffArrays } from 'diff';
import { type DiffBudget, DiffBudgetExceededError, type DiffHunkLine, type DiffLineType } from './hunk';
import { splitLines } from './splitLines';

/** How long a comparison may hold the main thread when its caller gives no budget. */
const TIME_LIMIT_MS = 200;

/** The next `count` lines are of this type. */
type Stretch = readonly [type: DiffLineType, count: number];

/**
 * The last comparison. A card first counts the lines of a change and then draws them: both must agree, even if the time
 * limit has made the comparison coarse.
 */
let latest: { oldText: string; newText: string; ignoreWhitespace: boolean; lines: DiffHunkLine[] } | undefined;

/**
 * All lines of both texts, numbered. Throws when a given budget is exceeded. Without a budget, a comparison that takes
 * too long gives a coarse but correct result.
 */
export function compareLines(
    oldText: string,
    newText: string,
    ignoreWhitespace = false,
    budget?: DiffBudget,
): readonly DiffHunkLine[] {
    if (
        !budget &&
        latest?.oldText === oldText &&
        latest.newText === newText &&
        latest.ignoreWhitespace === ignoreWhitespace
    ) {
        return latest.lines;
    }
    const before = splitLines(oldText);
    const after = splitLines(newText);
    const stretches = compare(
        comparedForms(oldText, before, ignoreWhitespace),
        comparedForms(newText, after, ignoreWhitespace),
        budget,
    );
    const lines = numberLines(stretches, before, after);
    latest = { oldText, newText, ignoreWhitespace, lines };
    return lines;
}

function comparedForms(text: string, lines: string[], ignoreWhitespace: boolean): string[] {
    if (ignoreWhitespace) return lines.map((line) => line.replace(/\s+/g, ''));
    // A last line that gains or loses its line break has changed, as in git. The "\n" marks a line without a line
    // break: no other line can contain it.
    return text === '' || text.endsWith('\n') ? lines : [...lines.slice(0, -1), `${lines.at(-1)}\n`];
}

function compare(before: string[], after: string[], budget: DiffBudget | undefined): Stretch[] {
    if (before.length === 0 || after.length === 0) return compareCoarsely(before, after);
    const parts = diffArrays(before, after, {
        timeout: budget?.timeoutMs ?? TIME_LIMIT_MS,
        maxEditLength: budget?.maxEditLength,
    });
    if (parts) return parts.map(({ added, removed, count }) => [added ? 'add' : removed ? 'del' : 'ctx', count]);
    if (budget) throw new DiffBudgetExceededError();
    return compareCoarsely(before, after);
}

/** The common first and last lines stay. All lines between them are first removed, then added. */
function compareCoarsely(before: string[], after: string[]): Stretch[] {
    const shorter = Math.min(before.length, after.length);
    let first = 0;
    while (first < shorter && before[first] === after[first]) first++;
    let last = 0;
    while (first + last < shorter && before.at(-1 - last) === after.at(-1 - last)) last++;
    return [
        ['ctx', first],
        ['del', before.length - first - last],
        ['add', after.length - first - last],
        ['ctx', last],
    ];
}

function numberLines(stretches: Stretch[], before: string[], after: string[]): DiffHunkLine[] {
    const lines: DiffHunkLine[] = [];
    let oldNo = 0;
    let newNo = 0;
    for (const [type, count] of stretches) {
        for (let left = count; left > 0; left--) {
            if (type === 'del') lines.push({ type, text: before[oldNo]!, oldNo: ++oldNo });
            else if (type === 'add') lines.push({ type, text: after[newNo]!, newNo: ++newNo });
            else lines.push({ type, text: after[newNo]!, oldNo: ++oldNo, newNo: ++newNo });
        }
    }
    return lines;
}
