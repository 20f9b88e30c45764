import { createStorage } from '@/sync/storage/storage';
import type { Message } from '@/sync/transcript/messageTypes';
import { normalizeRawMessage } from '@/sync/transcript/typesRaw';
import { deepEqual } from '@/utils/deepEqual';
import type { Session } from '@/wire/storageTypes';
import type { SimulatedPhone } from './simulatedPhone';
import type { World } from './simulation';

/** Each thing that a phone does not show as the relay has it, in words. */
export async function findDifferences(world: World): Promise<string[]> {
    const differences: string[] = [];
    for (const phone of world.phones) {
        const tell = (what: string) => differences.push(`${phone.name}: ${what}`);
        await compareSettings(world, phone, tell);
        for (const entry of world.account.sessions.list()) {
            const session = phone.storage.getState().sessions[entry.id];
            if (!session) {
                tell(`session ${entry.id} is missing`);
                continue;
            }
            await compareSession(world, session, tell);
            await compareTranscript(world, phone, session, tell);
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
    if (Object.keys(phone.kept.settings).length > 0) tell('changed settings have not arrived');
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

/** What somebody sees who reads the whole transcript for the first time, and what the phone shows. */
async function compareTranscript(world: World, phone: SimulatedPhone, session: Session, tell: Tell): Promise<void> {
    const { id } = session;
    const reader = createStorage();
    reader.getState().applySessions([session]);
    const records = await Promise.all(
        world.account.sessions.messages(id).map(async ({ id, localId, createdAt, content, seq }) => {
            const record = await world.encryption.decryptRaw(content.c);
            return normalizeRawMessage(id, localId, createdAt, record, seq) ?? [];
        }),
    );
    reader.getState().applyMessages(id, records.flat());

    const messages = linesOf(reader.getState().sessionMessages[id]?.messages);
    const shown = phone.storage.getState().sessionMessages[id]?.messages ?? [];
    const isGivenUp = (message: Message) =>
        (message.kind === 'user-text' && !!message.sendError) ||
        (message.kind === 'agent-event' && message.event.type === 'message');
    const lines = linesOf(shown.filter((message) => !isGivenUp(message)));
    const at = messages.findIndex((line, index) => line !== lines[index]);
    if (at !== -1 || lines.length !== messages.length) {
        const where = at === -1 ? messages.length : at;
        tell(
            `message ${where} of ${messages.length} in ${id} is ${short(lines[where])}, not ${short(messages[where])}`,
        );
    }

    for (const { localId, sessionId } of phone.kept.messages) {
        const isFailed = shown.some(
            (message) => isGivenUp(message) && 'localId' in message && message.localId === localId,
        );
        if (sessionId === id && !isFailed) tell(`a message of ${id} waits for nothing`);
    }
    for (const { sessionId, text } of phone.written) {
        if (sessionId !== id) continue;
        const copies = shown.filter((message) => message.kind === 'user-text' && message.text === text);
        if (copies.length !== 1) tell(`"${text}" shows ${copies.length} times in ${id}`);
    }
}

function linesOf(messages: readonly Message[] = []): string[] {
    return [...messages].reverse().map(lineOf);
}

function lineOf(message: Message): string {
    switch (message.kind) {
        case 'tool-call':
            return `${message.tool.callId} ${message.tool.state} ${message.tool.permission?.status}`;
        case 'agent-event':
            return message.event.type;
        case 'user-text':
            return `${message.text}${message.pending ? ' (waits)' : ''}`;
        case 'agent-text':
            return message.text;
    }
}

const short = (value: unknown) => String(typeof value === 'string' ? value : JSON.stringify(value)).slice(0, 120);
