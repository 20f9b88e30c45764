/** A failure whose message is meant for the person: already in their language, or in the words of who refused. */
export class JorviError extends Error {
    override readonly name = 'RetryableError';

    constructor(
        message: string,
        readonly canTryAgain: boolean,
    ) {
        super(message);
    }
}
