import type { Session } from '@/sync/records';
import { createStorage } from '@/sync/storage/storage';
import { messageSortKey } from '@/sync/transcript/messageSortKey';
import type { Message } from '@/sync/transcript/messageTypes';
import { normalizeRawMessage } from '@/sync/transcript/normalizeRawMessage';
import { deepEqual } from '@/utils/values/deepEqual';
import type { SimulatedPhone } from './simulatedPhone';
import type { World } from './simulation';
import { checkFates, checkOrder, labelOf } from './writtenMessages';

/**
 * How far the course has come. "calm": the networks work again, and nobody has done anything since. "opened": each
 * phone has also connected anew and shown every session. "read": each phone has also loaded the whole history of every
 * session.
 */
export type Moment = 'calm' | 'opened' | 'read';

/** Describes everything that a phone should show by this moment as the relay has it, but does not. */
export async function findDifferences(world: World, moment: Moment): Promise<string[]> {
    const differences: string[] = [];
    for (const phone of world.phones) {
        const tell = (what: string) => differences.push(`${phone.name}, ${moment}: ${what}`);
        const { sessions, currentViewingSessionId } = phone.storage.getState();
        if (Object.keys(phone.kept.settings).length > 0) tell('changed settings have not arrived');
        // A phone cannot know of pushes that were lost while its connection held.
        if (moment === 'calm' && !phone.network.isOrderly) continue;
        if (moment === 'read') await compareSettings(world, phone, tell);
        for (const { id } of world.account.sessions.list()) {
            const session = sessions[id];
            if (!session) {
                tell(`session ${id} is missing`);
                continue;
            }
            await compareSession(world, session, tell);
            if (moment === 'calm' && id !== currentViewingSessionId) continue;
            await compareTranscript(world, phone, session, moment === 'read', tell);
        }
    }
    return differences;
}

type Tell = (difference: string) => void;

async function compareSettings({ account, encryption }: World, phone: SimulatedPhone, tell: Tell): Promise<void> {
    const { settings: sealed, settingsVersion } = account.settings.read();
    const stored = sealed && ((await encryption.decryptRaw(sealed)) as Record<string, unknown>);
    const state = phone.storage.getState();
    const held = state.settings as unknown as Record<string, unknown>;
    if (state.settingsVersion !== settingsVersion) tell(`settings ${state.settingsVersion}, not ${settingsVersion}`);
    for (const key of ['lastUsedAgent', 'lastUsedModelMode', 'avatarStyle']) {
        if (stored && held[key] !== stored[key]) tell(`setting ${key} is ${held[key]}, not ${stored[key]}`);
    }
    for (const key of phone.ownSettings) {
        const choice = phone.choices[key];
        if (choice !== undefined && held[key] !== choice) tell(`setting ${key} lost ${choice}`);
    }
}

async function compareSession({ account, encryption }: World, session: Session, tell: Tell): Promise<void> {
    const entry = account.sessions.get(session.id)!;
    const metadata = await encryption.decryptRaw(entry.metadata);
    const agentState = (entry.agentState && (await encryption.decryptRaw(entry.agentState))) ?? {};
    const { metadataVersion, agentStateVersion, active } = entry;
    const expected = { metadata, agentState, metadataVersion, agentStateVersion, active, thinking: false };
    for (const [key, value] of Object.entries(expected)) {
        const shown = session[key as keyof Session];
        if (!deepEqual(shown, value)) tell(`${key} of ${session.id} is ${short(shown)}, not ${short(value)}`);
    }
}

/** The transcript as somebody sees it who reads all of the relay's records for the first time. */
async function readAtRelay(world: World, session: Session): Promise<readonly Message[]> {
    const reader = createStorage();
    reader.getState().applySessions([session]);
    const records = await Promise.all(
        world.account.sessions.messages(session.id).map(async ({ id, localId, createdAt, content, seq }) => {
            const record = await world.open(content.c);
            return normalizeRawMessage(id, localId, createdAt, record, seq) ?? [];
        }),
    );
    reader.getState().applyMessages(session.id, records.flat());
    return reader.getState().sessionMessages[session.id]?.messages ?? [];
}

async function compareTranscript(
    world: World,
    phone: SimulatedPhone,
    session: Session,
    isWhole: boolean,
    tell: Tell,
): Promise<void> {
    const { id } = session;
    const stored = await readAtRelay(world, session);
    const shown = phone.storage.getState().sessionMessages[id]?.messages ?? [];
    const written = phone.written.filter(({ sessionId }) => sessionId === id);
    for (const fault of [...checkFates(written, shown, stored, isWhole), ...checkOrder(written, stored)]) tell(fault);
    const unsent = new Set(
        shown.flatMap((message) => (message.kind === 'user-text' && message.sendError ? (message.localId ?? []) : [])),
    );
    const kept = new Set(phone.kept.messages.flatMap(({ sessionId, localId }) => (sessionId === id ? localId : [])));
    if ([...kept].some((localId) => !unsent.has(localId))) tell(`a message of ${id} is kept for nothing`);
    if ([...unsent].some((localId) => !kept.has(localId))) tell(`an unsent message of ${id} ends with the app`);

    if (isWhole) {
        // If a text was not sent, its picture shows beside it, among the unsent messages, even if the picture alone has
        // arrived. So pictures without their text are left out on both sides.
        const texts = new Set(stored.flatMap((message) => (message.kind === 'user-text' ? labelOf(message) : [])));
        const hasArrived = (message: Message) =>
            labelOf(message) === undefined
                ? message.kind !== 'agent-event' || message.event.type !== 'message'
                : texts.has(labelOf(message));
        compareLines(id, linesOf(shown.filter(hasArrived)), linesOf(stored.filter(hasArrived)), tell);
    } else {
        // Perhaps only a part is loaded, but that part must reach the newest answer and have no gap.
        const isAnswer = ({ kind }: Message) => kind === 'agent-text';
        const answers = shown.filter(isAnswer);
        compareLines(id, linesOf(answers), linesOf(stored.filter(isAnswer).slice(0, answers.length || 1)), tell);
    }
}

function compareLines(id: string, lines: readonly string[], expected: readonly string[], tell: Tell): void {
    const at = expected.findIndex((line, index) => line !== lines[index]);
    if (at === -1 && lines.length === expected.length) return;
    const where = at === -1 ? expected.length : at;
    tell(`message ${where} of ${expected.length} in ${id} is ${short(lines[where])}, not ${short(expected[where])}`);
}

/**
 * A phone places its own picture before it knows the record's number, so among messages of the same millisecond the
 * picture may stand anywhere. Here it always comes last among them.
 */
function linesOf(messages: readonly Message[]): string[] {
    const isPicture = (message: Message) => Number(message.kind === 'tool-call' && labelOf(message) !== undefined);
    const isTie = (first: Message, second: Message) => messageSortKey(first) === messageSortKey(second);
    const ordered = [...messages].reverse();
    // Only neighbours of the same millisecond are swapped, so that any other disorder still shows.
    for (let at = ordered.length - 2; at >= 0; at--) {
        for (let next = at + 1; next < ordered.length; next++) {
            const [first, second] = [ordered[next - 1]!, ordered[next]!];
            if (!isTie(first, second) || isPicture(first) <= isPicture(second)) break;
            ordered.splice(next - 1, 2, second, first);
        }
    }
    return ordered.map(lineOf);
}

function lineOf(message: Message): string {
    switch (message.kind) {
        case 'tool-call':
            return `${message.tool.callId} ${message.tool.state} ${message.tool.permission?.status}`;
        case 'agent-event':
            return message.event.type;
        case 'user-text':
            return `${message.displayText}${message.pending ? ' (waits)' : ''}`;
        case 'agent-text':
            return message.text;
    }
}

const short = (value: unknown) => String(typeof value === 'string' ? value : JSON.stringify(value)).slice(0, 120);
