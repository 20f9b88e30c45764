/**
 * An address, and perhaps a title, up to the bracket that closes the link. The address may hold brackets in pairs, as
 * those of Wikipedia do, and between "<" and ">" also blanks.
 */
const ADDRESS = /(?:<[^<>]*>|[^\s()]*(?:\([^\s()]*\)[^\s()]*){0,9})(?:\s+(?:"[^"]*"|'[^']*'))?\)/y;
/** Brackets in a piece of code belong to the code. */
const CODE_OR_BRACKET = /`[^`]*`|[[\]]/g;
const TITLE = /(?<!\s)\s+(?:"[^"]*"|'[^']*')\s*$/;

/** Finds the next closing sign. The places from which it is asked only grow, so it passes over the text once. */
function nextSign(text: string, sign: string): (from: number) => number {
    let found = Number.NEGATIVE_INFINITY;
    return (from) => {
        if (found !== -1 && found < from) found = text.indexOf(sign, from);
        return found;
    };
}

/** Finds the bracket that closes the one at `start`. It is asked for ever later ones, so it passes over the text once. */
function closingBracket(text: string): (start: number) => number | undefined {
    const closings = new Map<number, number>();
    let passed = 0;
    return (start) => {
        if (start < passed) return closings.get(start);
        const open: number[] = [];
        const brackets = new RegExp(CODE_OR_BRACKET);
        brackets.lastIndex = start;
        passed = text.length;
        for (let match = brackets.exec(text); match; match = brackets.exec(text)) {
            if (match[0] === '[') open.push(match.index);
            else if (match[0] === ']') closings.set(open.pop() ?? -1, match.index);
            if (open.length > 0) continue;
            passed = brackets.lastIndex;
            break;
        }
        return closings.get(start);
    };
}

interface Link {
    label: string;
    url: string;
    end: number;
}

/**
 * Reads the link that begins with the bracket at `start`, if one does. Brackets within brackets also stand in programs,
 * as in "fns[keys[0]](arg)": these make a link only with an address that looks like one. Inside the label of a link they
 * make none, so that links in links in links cost no more than their length.
 */
export function linkReader(text: string, inLabel: boolean): (start: number) => Link | null {
    const labelEnd = closingBracket(text);
    const targetEnd = nextSign(text, ')');
    return (start) => {
        const close = labelEnd(start) ?? -1;
        if (close <= start + 1 || text[close + 1] !== '(') return null;
        const from = close + 2;
        const address = new RegExp(ADDRESS);
        address.lastIndex = from;
        const isNested = text.lastIndexOf('[', close) > start;
        if (isNested && (inLabel || /\w/.test(text.charAt(start - 1)))) return null;
        const end = address.test(text) ? address.lastIndex - 1 : isNested ? -1 : targetEnd(from);
        if (end <= from) return null;
        const url = text
            .slice(from, end)
            .replace(TITLE, '')
            .replace(/^<(.*)>$/, '$1');
        if (isNested && !/[/.#]/.test(url)) return null;
        return { label: text.slice(start + 1, close), url, end: end + 1 };
    };
}
