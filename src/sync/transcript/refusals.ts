/** What Claude Code tells its agent when somebody at the computer refuses a call. */
const REFUSAL = /^(Error: )?The user doesn't want to proceed with this tool use/;
/** And when somebody stops one, whatever they had answered to its request. */
const STOP = /^(Error: )?The user doesn't want to take this action right now/;
const THEIR_WORDS = 'the user said:';

export const isRefusal = (text: string): boolean => REFUSAL.test(text);

export const isStop = (result: unknown): boolean => typeof result === 'string' && STOP.test(result);

/** The reason that they gave. All else speaks to the agent alone. */
export function getRefusalWords(result: unknown): string | undefined {
    if (typeof result !== 'string' || !isRefusal(result)) return undefined;
    const start = result.indexOf(THEIR_WORDS);
    return start < 0 ? undefined : result.slice(start + THEIR_WORDS.length).trim() || undefined;
}
