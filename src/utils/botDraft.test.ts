import { expect, it } from 'vitest';
import { describeBotNameProblem, isValidBotName, rollBotFaceSeeds, sanitizeBotName } from './botDraft';

it.each([
    ['   ', 'Give the bot a name'],
    ['a'.repeat(257), "A bot's name is at most 256 characters"],
    ['a\tb', "A bot's name cannot contain line breaks or control characters"],
    ['a\u007fb', "A bot's name cannot contain line breaks or control characters"],
    [`  ${'a'.repeat(256)}\n`, null],
])('the name %j: %s', (name, problem) => {
    expect(describeBotNameProblem(name)).toBe(problem);
    expect(isValidBotName(name)).toBe(problem === null);
    expect(sanitizeBotName(name)).toMatch(/^[^\t\n\u007f]{0,256}$/);
});

it('rolls four seeds of eight characters', () => {
    const seeds = rollBotFaceSeeds();
    expect(new Set(seeds).size).toBe(4);
    for (const seed of seeds) expect(seed).toMatch(/^[0-9a-z]{8}$/);
});
