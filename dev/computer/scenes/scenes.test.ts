/*
 * Plays the scenes on one shared phone and reads the results back as the app would. The first test
 * runs all command lines, then opens each session, record and machine and holds the records and
 * machines against the app's own schemas. A scene that writes something in a wrong shape therefore
 * fails here. The second test plays no scene: it borrows the phone's pace and examines what
 * HistoryWriter returns.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { RawRecordSchema } from '@/sync/transcript/rawRecord';
import { MachineMetadataSchema } from '@/wire/metadata';
import { AppPhone } from '../appPhone';
import { CALL_KINDS } from './tools/calls';
import { HistoryWriter, PAGE } from './transcript/historyWriter';

let phone: AppPhone;
beforeAll(async () => {
    phone = await AppPhone.start();
});
afterAll(() => phone.close());

/** A line for each scene, with the arguments with which it writes the most. */
const LINES = [
    'machine kez',
    'machine minimal',
    'machine add',
    'cli 1.2.0',
    'session permission',
    'session question codex',
    'session thinking kez',
    'withdrawn-model',
    'session unread agy',
    'session stopped gemini',
    'sessions 30 bots 2 worktrees 1 projects 1 archive-days 5',
    'turn',
    'tools',
    ...CALL_KINDS.map((kind) => `calls ${kind}`),
    ...['bash', 'edit', 'plan', 'mcp', 'codex', 'changed', 'again'].map((kind) => `permission ${kind}`),
    ...['ask', 'form', 'free-text', 'unknown'].map((kind) => `question ${kind}`),
    ...['claude', 'envelope', 'nested', 'background'].map((kind) => `subagent ${kind}`),
    'plan',
    'answer yes',
    'diffs',
    'git subfolder',
    'kez-git conflicted',
    'kez-git outdated',
    'use claude',
    'todo',
    'goal "Ship it"',
    'task needs_input',
    'limits 100',
    'full-context 96',
    'many-files 30',
    'context-reset',
    'handoff',
    'command-echoes',
    'notes',
    'participant',
    'result-voice',
    'images',
    'avatar session',
    'avatar project',
    'transcript',
    'fork',
    'rewind 3',
    'side-chat',
    'activity',
    'history 300',
    'workday',
    'social',
    'feed 3',
    'artifact-edit',
    'artifacts',
    'artifacts delete',
    'usage 2',
    'usage hours',
    'profile picture',
    'services',
    'push-token',
    'setting experiments true',
    'link-device',
    'pair answered',
];

test('everything that a scene writes can be read by the app', { timeout: 300_000 }, async () => {
    // One after another, because lines such as "goal" and "limits" act on the current session,
    // which an earlier line may have changed.
    for (const line of LINES) await phone.local.command(line);
    const { computer } = phone.local;
    for (const { id } of computer.account.sessions.list()) {
        const { metadata } = await phone.session(id);
        // The id serves as the failure message, to tell which of the many sessions could not be
        // read.
        expect(metadata, id).not.toBeNull();
        for (const record of await phone.transcript(id)) {
            // The schema gets a copy, so a failure prints the record as it was read, whatever
            // parsing does.
            const read = RawRecordSchema.safeParse(structuredClone(record));
            // Comparing the issues instead of a flag puts them into the failure's output.
            expect(read.error?.issues, JSON.stringify(record)).toBeUndefined();
        }
    }
    for (const machine of computer.machines.values()) {
        // No line plays "machine remove", so each machine of the map is expected in the account
        // too.
        const entry = computer.account.machines.get(machine.id)!;
        // parse throws on a wrong shape, so this checks more than the host.
        expect(MachineMetadataSchema.parse(await machine.seal.open(entry.metadata)).host).toBe('ada-laptop');
    }
});

test('a long history puts a call on one side of each page border and its result on the other', () => {
    const { records } = new HistoryWriter(phone.local.computer.pace, 5000).write();
    expect(records).toHaveLength(5000);
    const texts = records.map((record) => JSON.stringify(record));
    // The closing quote matters: "tool-call" and "tool-call-start" match, but "tool-call-end" does
    // not.
    const isCall = (text: string) => /"tool-call(-start)?"|"tool_use"/.test(text);
    // Picks the last record of each full page; with pages of 100 these would be the indexes 99,
    // 199 and so on.
    const borders = texts.filter((_, index) => (index + 1) % PAGE === 0);
    expect(borders.every(isCall)).toBe(true);
    expect(texts.filter(isCall).length).toBeGreaterThan(1500);
    for (const event of ['EnterPlanMode', 'Context was reset', 'An old wish']) {
        const places = texts.flatMap((text, index) => (text.includes(event) ? [index] : []));
        // every() is true for an empty list, so the length is needed to notice an event that is
        // missing altogether.
        expect(places.every((index) => index < 400) && places.length > 0, event).toBe(true);
    }
});
