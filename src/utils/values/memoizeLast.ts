/** Remembers the answer for the last input, compared by identity. For values that many readers derive from one source. */
export function memoizeLast<Input, Output>(derive: (input: Input) => Output): (input: Input) => Output {
    let last: { input: Input; output: Output } | undefined;
    return (input) => {
        if (!last || last.input !== input) last = { input, output: derive(input) };
        return last.output;
    };
}
