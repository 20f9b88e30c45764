/**
 * The ways to arrange the answers, from the easiest to read to the one that needs the least height. A strip scrolls
 * sideways.
 */
export const ANSWER_FORMS = ['column', 'rows', 'strip'] as const;
export type AnswerForm = (typeof ANSWER_FORMS)[number];

/** The height that has to stay free above each form, for some lines of a command and the margins of their row. */
const REQUEST = { column: 60, rows: 32, strip: 0 };

/** The measured height of the answers, for each form that they have had so far. */
export type FormHeights = Partial<Record<AnswerForm, number>>;

/**
 * The first form that leaves the request in sight. A form that was never measured counts as having no height, so that
 * it is tried.
 */
export const fittingForm = (heights: FormHeights, room: number, letters: number): AnswerForm =>
    ANSWER_FORMS.find((form) => (heights[form] ?? 0) + REQUEST[form] * letters <= room) ?? 'strip';
