/*
 * Checks that recorded sessions survive the way from JSON lines to the messages a person sees.
 * Both tests read a recording, normalize its records and fold them with a new reducer, oldest
 * message first. One compares a short telling of the result with a fixed list. The other damages
 * optional members at random, seed by seed, and requires that the texts and the ended calls of the
 * undamaged recording are still there. Both replace console.warn, so that they can count what was
 * refused.
 */
import { readFileSync } from 'node:fs';
import { afterEach, expect, it, vi } from 'vitest';
import { isLaunchReceipt } from '@/sync/transcript/launchReceipt';
import { compareByAge } from '@/sync/transcript/messageSortKey';
import type { Message } from '@/sync/transcript/messageTypes';
import { normalizeRawMessage } from '@/sync/transcript/normalizeRawMessage';
import { createReducer, reducer } from '@/sync/transcript/reducer/reducer';
import { isFields } from '@/utils/values/fields';
import { Pace } from '../computer/pace';

type Fields = Record<string, unknown>;
type Line = { id: string; seq: number; localId: string | null; createdAt: number; content: Fields };

/**
 * Keeps lines that mention "seq", which leaves out blank lines and those that carry an agent state
 * alone. The path is relative to the directory the tests run in.
 */
const read = (name: string): Line[] =>
    readFileSync(`dev/transcripts/${name}.jsonl`, 'utf8')
        .split('\n')
        .filter((line) => line.includes('"seq"'))
        .map((line) => JSON.parse(line));

function fold(lines: Line[]): Message[] {
    // A record that normalizes to nothing becomes an empty array, which flatMap drops.
    const records = lines.flatMap(
        ({ id, localId, createdAt, content, seq }) => normalizeRawMessage(id, localId, createdAt, content, seq) ?? [],
    );
    return reducer(createReducer(), records).messages.sort((left, right) => compareByAge(right, left));
}

/**
 * A line for each text and event, and for each call with its state. The work of a call's sub-agent follows with ">".
 */
function tell(messages: readonly Message[]): string[] {
    return messages.flatMap((message) => {
        if (message.kind === 'agent-event') return message.event.type;
        if (message.kind !== 'tool-call') return `${message.kind === 'user-text' ? 'You: ' : ''}${message.text}`;
        const { tool, children } = message;
        const refused = tool.permission?.status === 'denied' ? ' refused' : '';
        // Every level puts its own mark in front, so a call within a sub-agent's sub-agent would
        // read "> > id state".
        return [`${tool.callId} ${tool.state}${refused}`, ...tell(children).map((line) => `> ${line}`)];
    });
}

afterEach(() => vi.restoreAllMocks());

it('shows a session as agents really write it', () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    const messages = fold(read('asWritten'));
    expect(tell(messages)).toEqual([
        'You: Why is this button grey?',
        'It waits for the form to be valid.',
        'toolu_picture completed',
        'toolu_screen completed',
        'toolu_tools completed',
        'toolu_quiet completed',
        'toolu_auto completed',
        'toolu_search completed',
        'toolu_agent completed',
        '> I read the form first.',
        '> The fields come next.',
        '> You: Look at the name too',
        '> toolu_within completed',
        '> It is valid when a name is given.',
        'You: Then make it blue',
        'toolu_no error refused',
        'toolu_words error refused',
        'toolu_windows completed',
        'x_shell completed',
        'x_view completed',
        'g_shell completed',
        "You've hit your limit · resets 9pm",
        'You: And the footer',
        'toolu_stopped error',
        'You: <bash-input>ls</bash-input>',
        'You: <bash-stdout>form.ts</bash-stdout><bash-stderr></bash-stderr>',
        'toolu_notebook completed',
        'toolu_chart completed',
        'x_image completed',
        'toolu_background completed',
        '> I read the styles.',
        '> toolu_grep completed',
        '> There is one grey.',
        'You: Why?\nError: 1\nIt worked yesterday.',
        'toolu_build completed',
        // Once from an app, and once from the computer.
        'You: Go on',
        'You: Also fix the footer',
        'You: Go on',
        'The port is taken.',
        'The build has finished.',
        'You: <bash-input>npm test &amp;&amp; git log -1 &gt; a.txt</bash-input>',
        'You: <local-command-stderr>Error: Not enough messages to compact.</local-command-stderr>',
        'I read the log first.',
        'toolu_cut running',
        'API Error: 529 Overloaded',
        'toolu_colours error',
        'toolu_server completed',
        'toolu_rows completed',
        'toolu_calls_back completed',
        '> toolu_back completed',
        'toolu_writes_back completed',
        '> **Three** buttons.',
        'x_patch error',
        'It did not apply.',
        'k_agent completed',
        '> **Four** colours.',
    ]);
    // Searches the messages as one JSON text, so the string may not hide in any field, nor in the
    // children of a call.
    expect(JSON.stringify(messages)).not.toContain('iVBORw0KGgo');
    // Exactly one record of this recording may be refused. A second warning fails the test even if
    // the telling above still matches.
    expect(warn.mock.calls).toEqual([['Unrecognized message type: progress (id: w21)']]);
});

/** The names of members without which a record can still be read. */
const OPTIONAL = new Set(
    [
        'allowedTools author cache_creation_input_tokens cache_read_input_tokens claudeUuid codexItemId context_window',
        'decision diff effort image isCompactSummary isError isMeta isSidechain is_error meta mode model newContent',
        'oldContent options output owner parentUuid permissionMode permissions result service_tier thinking thumbhash',
        'toolUseResult usage',
    ].flatMap((names) => names.split(' ')),
);

/** All members within the record that may be odd, each with the object that has it. */
function optionalMembers(value: unknown, found: [Fields, string][] = []): [Fields, string][] {
    if (Array.isArray(value)) for (const entry of value) optionalMembers(entry, found);
    if (!isFields(value)) return found;
    for (const [name, member] of Object.entries(value)) {
        // Some names are optional in one place and essential in another. A block of type
        // "thinking" holds its words in the member "thinking", so there name equals type and the
        // member is spared, while the same name in an object of another type may be damaged.
        const isNeeded =
            name === value.type ||
            (name === 'mode' && value.type === 'switch') ||
            (name === 'model' && value.role === 'assistant') ||
            (name === 'result' && 'date' in value);
        // "content" is missing from the optional names because elsewhere it carries the message
        // itself. Only the content of a tool result may be odd.
        const isContentOfResult = name === 'content' && value.type === 'tool_result';
        if ((OPTIONAL.has(name) && !isNeeded) || isContentOfResult) found.push([value, name]);
        // Goes on into members that were just collected too, so an object and a member inside it
        // are separate candidates.
        optionalMembers(member, found);
    }
    return found;
}

/**
 * Changes the given line in place and damages at most one of its members. Callers must hand over a
 * line that nobody else uses.
 */
function makeOdd(line: Line, pace: Pace): void {
    // Normalizes a copy, only to learn what kind of record this is before the damage. The line
    // itself stays as it was.
    const message = normalizeRawMessage(line.id, null, 0, structuredClone(line.content));
    const block = message?.role === 'agent' ? message.content[0] : undefined;
    const hasBegun = block?.type === 'tool-result' && isLaunchReceipt(block.content);
    // Keeps the only member that says that a record without text belongs to a sub-agent, to which sub-agent somebody
    // speaks, or which sub-agent a call has started.
    const needed = hasBegun ? 'toolUseResult' : { link: 'isSidechain', sidechain: 'parentUuid' }[block?.type as string];
    const members = optionalMembers(line.content).filter(([, name]) => name !== needed);
    if (members.length === 0) return;
    const [fields, name] = pace.pick(members as [[Fields, string]]);
    // The replacement always has another type than the value: a number such as 12 becomes "many",
    // and anything else becomes 7.
    const other = typeof fields[name] === 'number' ? 'many' : 7;
    const odd = pace.pick<Fields>([
        { [name]: null },
        { [name]: other },
        { [name]: { odd: [null] } },
        { unheardOf: {} },
        {},
    ]);
    // The empty choice stands for a missing member, and assigning it afterwards changes nothing.
    // The choice with "unheardOf" leaves the picked member alone and adds an unknown one beside
    // it.
    if (Object.keys(odd).length === 0) delete fields[name];
    Object.assign(fields, odd);
}

/**
 * All messages, with those of sub-agents. What somebody said to a sub-agent is left out: it only shows beside the
 * sub-agent's work.
 */
function allMessages(messages: readonly Message[]): Message[] {
    // The filter works on the result of the recursion, so user texts disappear at every depth
    // below a call, while those at the top level stay.
    return messages.flatMap((message) =>
        message.kind === 'tool-call'
            ? [message, ...allMessages(message.children).filter(({ kind }) => kind !== 'user-text')]
            : [message],
    );
}

it('loses nothing but a member that is odd', () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    // Kept as text, because makeOdd alters the lines it gets. Parsing again gives every seed an
    // undamaged copy.
    const files = ['asWritten', 'everyDialect'].map((name) => JSON.stringify(read(name)));
    for (const file of files) {
        const whole = allMessages(fold(JSON.parse(file)));
        // Thoughts show in asterisks. An odd record may lose those, but not its text.
        const words = (messages: Message[]) =>
            messages.flatMap((message) => ('text' in message ? message.text.replace(/^\*|\*$/g, '') : []));
        // Leaves out calls that still run. The ids alone are compared, so damage may turn a
        // completed call into a failed one, but may not leave it running.
        const ended = (messages: Message[]) =>
            messages.flatMap((message) =>
                message.kind === 'tool-call' && message.tool.state !== 'running' ? message.tool.callId : [],
            );
        // Folding for the baseline above has already warned. Clearing first makes the count that
        // of a single fold.
        warn.mockClear();
        fold(JSON.parse(file));
        const refused = warn.mock.calls.length;
        // Setting FIRST_SEED to 42 and SEEDS to 1 repeats just the run that a failure names as
        // "seed 42".
        const first = Number(process.env.FIRST_SEED ?? 1);
        for (let seed = first; seed < first + Number(process.env.SEEDS ?? 100); seed++) {
            const pace = new Pace({ seed });
            const lines: Line[] = JSON.parse(file);
            // One generator decides both which lines are damaged, about three in ten, and how. An
            // additional draw anywhere shifts all later choices of that seed.
            for (const line of lines) if (pace.random() < 0.3) makeOdd(line, pace);
            warn.mockClear();
            const messages = allMessages(fold(lines));
            const told = `seed ${seed}`;
            // The undamaged recording accounts for the first warnings. Any beyond that number
            // means that damage to an optional member cost a whole record.
            expect(warn.mock.calls.slice(refused), told).toEqual([]);
            // Asks only that each expected text occurs somewhere. Order and additional messages do
            // not matter, and one "Go on" satisfies several.
            expect(words(messages), told).toEqual(expect.arrayContaining(words(whole)));
            expect(ended(messages), told).toEqual(expect.arrayContaining(ended(whole)));
        }
    }
}, 600_000);
