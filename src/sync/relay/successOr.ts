import type { HttpAnswer } from './httpAnswer';

/** Reads an answer that has to say `success`: a good status alone is not enough. */
export const successOr = (failure: string) => async (response: HttpAnswer) => {
    const answer = (await response.json()) as { success?: unknown } | null;
    if (answer?.success !== true) throw new Error(failure);
};
