export type SummaryPart =
    { kind: 'text'; text: string } | { kind: 'image'; path: string } | { kind: 'link'; label: string; url: string };

const TOKEN = /!\[[^\]]*\]\(([^)]+)\)|\[([^\]]+)\]\(([^)]+)\)/g;

/** A summary is plain text but for pictures and links, which are written as in Markdown. */
export function parseSummary(summary: string): SummaryPart[] {
    const parts: SummaryPart[] = [];
    let end = 0;
    for (const { 0: token, 1: path, 2: label = '', 3: url = '', index } of summary.matchAll(TOKEN)) {
        if (index > end) parts.push({ kind: 'text', text: summary.slice(end, index) });
        parts.push(path ? { kind: 'image', path } : { kind: 'link', label, url });
        end = index + token.length;
    }
    if (end < summary.length) parts.push({ kind: 'text', text: summary.slice(end) });
    return parts;
}
