/*
 * Runs the command list and its search against one session held in the store, which is set up once
 * as the module loads and only read by the tests.
 */
import { expect, it } from 'vitest';
import { holdSessions } from '../ops/testing/playedRelay';
import { sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { getAllCommands, searchCommands } from './suggestionCommands';

const builtIn = ['compact', 'clear', 'goal', 'mcp', 'skills'];
const names = (entries: { command: string }[]) => entries.map(({ command }) => command);
const slashCommands = ['compact', 'help', 'review-pr', 'debug', 'constructor'];
// The session gets the default id `s1`. Among its commands, `compact` is built in, `help` is
// ignored, `review-pr` is also a skill, and `constructor` is a name that every plain object
// inherits.
holdSessions(sampleSession({ metadata: sampleMetadata({ slashCommands, skills: ['pdf', 'review-pr'] }) }));

it("offers the built-in commands, then the session's own, each once", () => {
    expect(getAllCommands('s1').slice(builtIn.length)).toEqual([
        { command: 'review-pr' },
        { command: 'debug', description: 'Show debug information' },
        { command: 'constructor' },
        { command: 'pdf' },
    ]);
    expect(names(getAllCommands('unknown'))).toEqual(builtIn);
});

// A blank query gives the head of the list, `reveiw-pr` has two letters swapped, and `servers`
// occurs only in a description.
it.each([
    [' ', ['compact', 'clear']],
    ['reveiw-pr', ['review-pr']],
    ['servers', ['mcp']],
    ['zzz', []],
])('finds for "%s"', async (query, found) => {
    expect(names(await searchCommands('s1', query, { limit: 2 }))).toEqual(found);
});
