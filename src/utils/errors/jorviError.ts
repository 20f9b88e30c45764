/**
 * An error whose message is shown to the person: it is in their language already, or in the words of whoever refused.
 */
export class JorviError extends Error {
    override readonly name = 'RetryableError';

    constructor(
        message: string,
        readonly canTryAgain: boolean,
    ) {
        super(message);
    }
}
