/** How answers can stand, from the form that is read best to the lowest one: there they are reached by a swipe. */
export const ANSWER_FORMS = ['column', 'rows', 'strip'] as const;
export type AnswerForm = (typeof ANSWER_FORMS)[number];

/** What has to be seen above each form: lines of a command, and the margins of their row. */
const REQUEST = { column: 60, rows: 32, strip: 0 };

/** How high the answers were in each form that they have had. */
export type FormHeights = Partial<Record<AnswerForm, number>>;

/** The first form that leaves the request in sight. One that was never tried is tried. */
export const fittingForm = (heights: FormHeights, room: number, letters: number): AnswerForm =>
    ANSWER_FORMS.find((form) => (heights[form] ?? 0) + REQUEST[form] * letters <= room) ?? 'strip';
