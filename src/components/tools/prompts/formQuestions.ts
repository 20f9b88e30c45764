import { fieldsOf } from '@/utils/values/fields';
import { ownEntry } from '@/utils/values/ownEntry';
import { listOf, textOf } from '../words/inputValues';

export interface FormOption {
    label: string;
    description?: string | null;
}

export interface FormQuestion {
    id: string;
    header: string;
    question: string;
    options: readonly FormOption[];
    multiSelect?: boolean | null;
    /** The question is optional only if this is `false`. */
    required?: boolean | null;
}

/** By question id: the positions of the chosen options, in the order in which they were chosen. */
export type FormChoices = ReadonlyMap<string, readonly number[]>;

/** By question id: the texts of its answer. */
export type FormAnswers = ReadonlyMap<string, string[]>;

export function choose(choices: FormChoices, { id, multiSelect }: FormQuestion, position: number): FormChoices {
    const before = multiSelect ? (choices.get(id) ?? []) : [];
    const after = before.includes(position) ? before.filter((each) => each !== position) : [...before, position];
    return new Map(choices).set(id, after);
}

export const isFormComplete = (questions: readonly FormQuestion[], choices: FormChoices): boolean =>
    questions.every(({ id, required }) => required === false || !!choices.get(id)?.length);

export function answersOf(questions: readonly FormQuestion[], choices: FormChoices): FormAnswers {
    const answers = new Map<string, string[]>();
    for (const { id, options } of questions) {
        const chosen = choices.get(id) ?? [];
        if (chosen.length > 0)
            answers.set(
                id,
                chosen.flatMap((position) => options[position]?.label || []),
            );
    }
    return answers;
}

/** The questions in the input of Claude Code's own tool. */
export function readAskedQuestions(input: unknown): FormQuestion[] {
    return listOf(fieldsOf(input).questions)
        .map(fieldsOf)
        .map(({ header, question, options, multiSelect }, position) => ({
            id: `question-${position}`,
            header: textOf(header) ?? '',
            question: textOf(question) ?? '',
            options: listOf(options)
                .map(fieldsOf)
                .map(({ label, description }) => ({ label: textOf(label) ?? '', description: textOf(description) })),
            multiSelect: multiSelect === true,
        }));
}

/** A question without options has no answer that could be sent. */
export const isAnswerable = (questions: readonly FormQuestion[]): boolean =>
    questions.length > 0 && questions.every(({ options }) => options.length > 0);

/** Claude Code's own tool expects each answer under the text of its question. */
export function answersByQuestionText(
    questions: readonly FormQuestion[],
    answers: FormAnswers,
): Record<string, string> {
    return Object.fromEntries(
        questions.flatMap(({ id, question }) => {
            const labels = answers.get(id);
            return labels ? [[question, labels.join(', ')]] : [];
        }),
    );
}

/** The answers in the result of a finished call, whichever phone gave them. Undefined if the result has none. */
export function readGivenAnswers(questions: readonly FormQuestion[], result: unknown): FormAnswers | undefined {
    const told = fieldsOf(fieldsOf(result).answers);
    const answers = new Map<string, string[]>();
    for (const { id, question } of questions) {
        const answer = ownEntry(told, question);
        const texts = (Array.isArray(answer) ? answer : [answer]).filter((text) => typeof text === 'string' && text);
        if (texts.length > 0) answers.set(id, texts);
    }
    return answers.size > 0 ? answers : undefined;
}
