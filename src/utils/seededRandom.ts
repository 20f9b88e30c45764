/** Like `Math.random`, but the same seed gives the same numbers: for tests that must be able to fail again, and pictures. */
export function seededRandom(seed: number): () => number {
    let state = seed >>> 0;
    return () => {
        state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
        return state / 2 ** 32;
    };
}
