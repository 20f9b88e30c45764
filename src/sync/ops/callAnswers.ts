import { errorMessage } from '@/utils/errors/errorMessage';

/** How long a person who waits for a computer waits for the connection to it. */
export const LINE_PATIENCE_MS = 7_000;

/** Of a call that only has to work. */
export interface Outcome {
    success: boolean;
    message?: string;
}

/** An answer that came but does not open, which the calls report as null. */
export function readable<T>(answer: T | null): T {
    if (answer === null) throw new Error('The answer of the computer could not be read');
    return answer;
}

/** For calls whose failure is part of their answer: gives the failure in the answer's own shape. */
export async function folded<T>(
    call: () => Promise<T | null>,
    fold: (message: string) => T,
    fallback?: string,
): Promise<T> {
    try {
        return readable(await call());
    } catch (error) {
        return fold(errorMessage(error, fallback));
    }
}
