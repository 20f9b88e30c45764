import { errorMessage } from '@/utils/errors/errorMessage';

/** How long a call that a person waits for may wait for a connection to the relay before it fails. */
export const LINE_PATIENCE_MS = 7_000;

/** The result of a call that returns no data. */
export interface Outcome {
    success: boolean;
    message?: string;
}

/** Throws for null: that is how `apiSocket` reports an answer that cannot be decrypted. */
export function readable<T>(answer: T | null): T {
    if (answer === null) throw new Error('The answer of the computer could not be read');
    return answer;
}

/**
 * For calls that report a failure in their answer instead of throwing: `fold` makes such an answer from the error
 * message.
 */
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
