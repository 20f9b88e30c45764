/**
 * Like `Math.random`, but the same seed gives the same numbers: for generated pictures, and for tests whose failures
 * have to be repeatable.
 */
export function seededRandom(seed: number): () => number {
    let state = seed >>> 0;
    return () => {
        state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
        return state / 2 ** 32;
    };
}
