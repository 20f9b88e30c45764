/*
 * Checks which tool names count as able to change files.
 */
import { expect, it } from 'vitest';
import { isMutableTool } from './readingTools';

it('expects changed files of editors, shells and unknown tools only', () => {
    // `constructor` would be found on a plain object used as a lookup table, though nobody listed
    // it.
    const changing = ['apply_patch', 'CodexPatch', 'GeminiPatch', 'Agent', 'execute', 'mcp__other', 'constructor'];
    const reading = ['Read', 'Grep', 'CodexDiff', 'AskUserQuestion', 'Skill'];
    expect([...changing, ...reading].filter(isMutableTool)).toEqual(changing);
});
