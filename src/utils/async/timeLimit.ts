export class TimeLimitError extends Error {
    override readonly name = 'TimeLimitError';
}

/**
 * Runs something that can be cancelled, and cancels it when it takes too long: a mobile connection may die without a
 * word, and its caller would wait for ever. Calling `renew` starts the time again, so that only silence is limited.
 */
export async function withTimeLimit<T>(
    milliseconds: number,
    run: (signal: AbortSignal, renew: () => void) => Promise<T>,
    callerSignal?: AbortSignal | null,
): Promise<T> {
    const controller = new AbortController();
    const cancel = () => controller.abort();
    let late = false;
    const expire = () => {
        late = true;
        cancel();
    };
    let timer = setTimeout(expire, milliseconds);
    const renew = () => {
        clearTimeout(timer);
        timer = setTimeout(expire, milliseconds);
    };
    if (callerSignal?.aborted) cancel();
    callerSignal?.addEventListener('abort', cancel);
    try {
        return await run(controller.signal, renew);
    } catch (error) {
        throw late ? new TimeLimitError('No answer in time', { cause: error }) : error;
    } finally {
        clearTimeout(timer);
        callerSignal?.removeEventListener('abort', cancel);
    }
}
