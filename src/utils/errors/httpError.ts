/** A server's refusal. The status tells a retry whether trying again can help. */
export class HttpError extends Error {
    override readonly name = 'HttpError';

    constructor(
        message: string,
        readonly status: number,
        /** What the server itself said, if anything. */
        readonly detail = '',
    ) {
        super(message);
    }
}
