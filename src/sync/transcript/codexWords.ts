const [CITATION, END_OF_CITATION] = ['<oai-mem-citation>', '</oai-mem-citation>'];
const [PLAN, END_OF_PLAN] = ['<proposed_plan>', '</proposed_plan>'];
const PLAN_TAGS = /^[ \t]*<\/?proposed_plan>[ \t]*\n?/gm;

/** What Codex says, without what it writes for programs: which notes it has used, and where a plan begins and ends. */
export function codexWords(text: string): string {
    const start = text.trimEnd().endsWith(END_OF_CITATION) ? text.lastIndexOf(CITATION) : -1;
    const words = start < 0 ? text : text.slice(0, start).trimEnd();
    return words.includes(PLAN) && words.includes(END_OF_PLAN) ? words.replace(PLAN_TAGS, '') : words;
}
