import { afterAll, beforeAll, expect, test } from 'vitest';
import { HARNESSES } from '@/constants/harnesses';
import { EncryptionCache } from '@/encryption/encryptionCache';
import { SecretBoxEncryption } from '@/encryption/encryptor';
import { SessionEncryption } from '@/encryption/sessionEncryption';
import { selectPendingCommunications } from '@/sync/agents/agentQuestions';
import {
    collectMachineChoices,
    listMachineChoiceAvailableAgents,
    resolveAgentMachine,
} from '@/sync/machines/machineChoices';
import { buildKezSpawnConfiguration } from '@/sync/newSession/start/kezSpawn';
import { resolveMessageModeMeta } from '@/sync/sessions/messageMeta';
import { getSessionName } from '@/sync/sessions/sessionName';
import { mergeSession } from '@/sync/storage/slices/sessionMerge';
import { sampleMachine, sampleSession } from '@/sync/storage/testing/sampleRecords';
import { createReducer, reducer } from '@/sync/transcript/reducer/reducer';
import { type AgentState, readAgentState } from '@/wire/agentState';
import { readMachineMetadata, readMetadata } from '@/wire/metadata';
import { AppPhone } from './appPhone';
import { activeGoal } from './records/goal';
import { commandLineMachineMetadata, kezMachineMetadata, minimalMachineMetadata } from './records/machineMetadata';
import { newSessionMetadata } from './records/sessionMetadata';
import { askForm, DATABASE_FORM } from './scenes/tools/questions';

/**
 * Phone, daemon and Kez are updated at different times, so a phone may meet records with unknown or missing members.
 * Here each member of the records that computers write is in turn missing, null, of another type, an unknown word, or
 * has an unknown neighbour. The phone may lose that member, but nothing else.
 */

interface Oddity<Value> {
    /** Where the changed member is in the record, such as "kez.models". */
    path: string;
    what: string;
    value: Value;
}

function oddValues(value: unknown): [what: string, odd: unknown][] {
    const odd: [string, unknown][] = [
        ['null', null],
        ['of another type', typeof value === 'string' ? 5 : 'odd'],
    ];
    if (typeof value === 'string') odd.push(['an unknown word', 'unheard-of']);
    if (Array.isArray(value)) odd.push(['joined by an odd entry', [...value, 5, null]]);
    else if (typeof value === 'object' && value !== null)
        odd.push(['joined by a new member', { ...value, later: [1] }]);
    return odd;
}

function* oddities<Value>(record: Value, path = ''): Generator<Oddity<Value>> {
    if (typeof record !== 'object' || record === null) return;
    for (const [key, member] of Object.entries(record)) {
        const place = path ? `${path}.${key}` : key;
        const withMember = (value: unknown) => {
            const changed = structuredClone(record) as Record<string, unknown>;
            changed[key] = value;
            return (Array.isArray(record) ? Object.values(changed) : changed) as Value;
        };
        if (!Array.isArray(record)) {
            const { [key]: _, ...rest } = record as Record<string, unknown>;
            yield { path: place, what: 'missing', value: rest as Value };
        }
        for (const [what, odd] of oddValues(member)) yield { path: place, what, value: withMember(odd) };
        for (const deeper of oddities(member, place)) yield { ...deeper, value: withMember(deeper.value) };
    }
}

const isAt = (path: string, ...places: string[]) =>
    places.some((place) => path === place || path.startsWith(`${place}.`));

let phone: AppPhone;
beforeAll(async () => {
    phone = await AppPhone.start();
});
afterAll(() => phone.close());

/**
 * These members say where the session runs and with which agent. Without one of them the record counts as unreadable,
 * or as one of another agent.
 */
const DECISIVE = ['path', 'host', 'client', 'flavor'];

test.each(HARNESSES)('a session of %s keeps its name, its agent, and what others wrote', (harness) => {
    const setup = { path: '/home/ada/app', homeDir: '/home/ada', machineId: 'm1', conversationId: 'c1' };
    const extra = { summary: { text: 'Fix the login', updatedAt: 1 }, lifecycleState: 'running' };
    const written = newSessionMetadata({ ...setup, harness, extra });
    const cipher = new SessionEncryption('s1', new SecretBoxEncryption(new Uint8Array(32)), new EncryptionCache());
    // The user's defaults for other agents, which must never be sent to this one.
    const others = Object.fromEntries(
        HARNESSES.filter((other) => other !== harness).map((other) => [other, { permissionMode: 'foreign' }]),
    );
    let version = 0;
    for (const { path, what, value } of oddities(written)) {
        if (isAt(path, ...DECISIVE)) continue;
        const told = `${path} ${what}`;
        const metadata = cipher.readMetadata(++version, value);
        expect(metadata, told).toMatchObject({ path: written.path, host: written.host });
        expect([metadata?.flavor, metadata?.client?.id], told).toEqual([written.flavor, written.client?.id]);
        if (!isAt(path, 'summary')) expect(getSessionName(sampleSession({ metadata })), told).toBe('Fix the login');
        expect(cipher.openedMetadata.get(version), told).toEqual(value);

        const stored = { draft: undefined, lastMessageSentAt: undefined, loadKezComposer: () => null };
        const { session } = mergeSession(sampleSession({ metadata }), undefined, stored);
        const modes = resolveMessageModeMeta(session, { agentDefaultOverrides: others });
        expect(modes.permissionMode, told).not.toBe('foreign');
    }
    expect(version).toBeGreaterThan(40);
    for (const odd of [{ path: null }, { host: 5 }, { flavor: 5 }, { client: {} }]) {
        expect(readMetadata({ ...written, ...odd })).toBeNull();
    }
});

/** The state of an agent that waits for a permission and for an answer, and has got one of each before. */
async function playState(): Promise<AgentState> {
    const session = await phone.local.computer.startSession();
    const { record, toolbox, answers } = session;
    const lastOf = (key: 'requests' | 'communications') => Object.keys(record.state[key] ?? {})[0]!;
    const askLeave = () =>
        session.begin(async (turn) => void (await turn.use(toolbox.run('git log -1', 'Look'), { ask: true })));
    const askQuestion = () => session.begin((turn) => askForm(turn, DATABASE_FORM));
    await askLeave();
    await answers.answerPermission(lastOf('requests'), { approved: true, mode: 'acceptEdits', allowTools: ['Edit'] });
    await askQuestion();
    await answers.answerForm(lastOf('communications'), {
        status: 'answered',
        answers: { db: { options: ['SQLite'] } },
    });
    await askQuestion();
    const { communications, completedCommunications } = structuredClone(record.state);
    session.abort();
    await askLeave();
    const agentGoalStatus = activeGoal(await record.metadata(), 'All tests green');
    // The id of a request may differ from the id of its call.
    const named = <Entry>(entries?: Record<string, Entry> | null) =>
        Object.fromEntries(Object.entries(entries ?? {}).map(([id, entry]) => [`ask-${id}`, entry]));
    const { requests, completedRequests } = record.state;
    return {
        ...record.state,
        // Some computers remove an answered request from `requests` only later.
        requests: named({ ...requests, ...completedRequests }),
        completedRequests: named(completedRequests),
        communications,
        completedCommunications,
        agentGoalStatus,
    };
}

test('an agent that waits is heard, and nothing that was decided asks again', async () => {
    const written = await playState();
    const [request] = Object.keys(written.requests!);
    const [question] = Object.keys(written.communications!);
    const [decided] = Object.keys(written.completedRequests!);
    // The phone has already seen all these requests when they were open.
    const before = { requests: written.requests } as AgentState;
    let count = 0;
    for (const { path, what, value } of oddities(written)) {
        count++;
        const told = `${path} ${what}`;
        const state = readAgentState(value);
        const transcript = createReducer();
        reducer(transcript, [], readAgentState(before));
        reducer(transcript, [], state);
        const asking = [...transcript.messages.values()].flatMap(({ tool }) =>
            tool?.permission?.status === 'pending' ? [tool.permission.id] : [],
        );
        // If the entry itself is gone, the phone cannot know of the request or of its decision.
        const isGone = (...places: string[]) => places.includes(path);
        if (!isGone('requests', `requests.${request}`)) expect(asking, told).toContain(request);
        const isDecisionGone = isGone(`completedRequests.${decided}`) && what === 'missing';
        if (!isGone('completedRequests') && !isDecisionGone) expect(asking, told).not.toContain(decided);

        const questions = selectPendingCommunications(state).map(({ id }) => id);
        const isQuestionGone = isGone('communications', `communications.${question}`);
        if (!isQuestionGone) expect(questions, told).toEqual([question]);
    }
    expect(count).toBeGreaterThan(100);
});

test('every agent of a computer can be started, by the machine that runs it', () => {
    const home = '/home/ada';
    const daemon = { ...commandLineMachineMetadata(home), siblingMachineId: 'kez' };
    const kez = kezMachineMetadata(home, 'daemon');
    const choose = (records: { daemon: unknown; kez: unknown }) =>
        collectMachineChoices(
            Object.entries(records).map(([id, record]) =>
                sampleMachine({ id, metadata: readMachineMetadata(record).data ?? null }),
            ),
        );
    // Left out below: members that say which computer this is (`decisive`), and those that say what it can start
    // (`offered`).
    const decisive = Object.keys(minimalMachineMetadata(home));
    const offered = ['kez.capabilities', 'kez.capabilities.newSession', 'kez.models', 'kez.operatingModes'];
    for (const { path, what, value } of [...oddities({ daemon, kez })]) {
        const [, member] = path.split('.');
        if (!member || decisive.includes(member) || member === 'cliAvailability') continue;
        const told = `${path} ${what}`;
        const choices = choose(value);
        expect(choices, told).toHaveLength(1);
        const choice = choices[0]!;
        expect(listMachineChoiceAvailableAgents(choice), told).toEqual(['claude', 'codex', 'agy', 'kez']);
        const runBy = ['claude', 'kez'].map((agent) => resolveAgentMachine(choice, agent));
        expect(
            runBy.map((machine) => machine?.id),
            told,
        ).toEqual(['daemon', 'kez']);
        if (offered.includes(path)) continue;
        const request = { directory: '/home/ada/app', clientRequestId: 'r' };
        expect(buildKezSpawnConfiguration(runBy[1]!.metadata, request), told).toMatchObject({ agent: 'kez' });
    }
});
