/** What Claude Code tells its agent when somebody at the computer refuses a call. */
const REFUSAL = /^(Error: )?The user doesn't want to proceed with this tool use/;
/** What Claude Code tells its agent when somebody stops a call, even if they had allowed it before. */
const STOP = /^(Error: )?The user doesn't want to take this action right now/;
const THEIR_WORDS = 'the user said:';

export const isRefusal = (text: string): boolean => REFUSAL.test(text);

export const isStop = (result: unknown): boolean => typeof result === 'string' && STOP.test(result);

/** The reason that the user gave for refusing a call. The rest of the text is only meant for the agent. */
export function getRefusalWords(result: unknown): string | undefined {
    if (typeof result !== 'string' || !isRefusal(result)) return undefined;
    const start = result.indexOf(THEIR_WORDS);
    return start < 0 ? undefined : result.slice(start + THEIR_WORDS.length).trim() || undefined;
}
