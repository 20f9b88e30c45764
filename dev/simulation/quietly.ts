const LEVELS = ['log', 'info', 'warn', 'error', 'debug'] as const;

/** Runs without console output: the app logs so much that nobody could read it over a thousand courses. */
export async function quietly<Result>(run: () => Promise<Result>): Promise<Result> {
    const loud = LEVELS.map((level) => [level, console[level]] as const);
    for (const level of LEVELS) console[level] = () => {};
    try {
        return await run();
    } finally {
        for (const [level, write] of loud) console[level] = write;
    }
}
