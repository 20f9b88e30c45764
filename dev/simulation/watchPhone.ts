import type { StorageState } from '@/sync/storage/storageState';
import type { Message } from '@/sync/transcript/messageTypes';
import type { SimulatedPhone } from './simulatedPhone';

/**
 * Reports each moment in which the phone shows less, or something older, than before. Its user has seen that, even if
 * it is put right later.
 */
export function watchPhone(phone: SimulatedPhone, tell: (what: string) => void): void {
    const deleted = new Set<string>();
    const { storage } = phone;
    storage.subscribe((state, before) => {
        // Nobody sees what an app still does after it has ended.
        if (storage !== phone.storage) return;
        if (state.sessions !== before.sessions) compareSessions(state, before, deleted, tell);
        if (state.sessionMessages !== before.sessionMessages) compareTranscripts(state, before, tell);
        if (
            state.sessionMessages !== before.sessionMessages ||
            state.currentViewingSessionId !== before.currentViewingSessionId
        )
            phone.noteFailures();
        for (const key of phone.ownSettings) {
            const choice = phone.choices[key];
            if (choice !== undefined && state.settings[key] !== choice) tell(`setting ${key} left ${choice}`);
        }
    });
}

type Tell = (what: string) => void;

function compareSessions(state: StorageState, before: StorageState, deleted: Set<string>, tell: Tell): void {
    for (const [id, held] of Object.entries(before.sessions)) {
        const session = state.sessions[id];
        if (!session) deleted.add(id);
        else if (session.metadataVersion < held.metadataVersion) tell(`the metadata of ${id} went back`);
        else if (session.agentStateVersion < held.agentStateVersion) tell(`the agent state of ${id} went back`);
    }
    for (const id of deleted) if (state.sessions[id]) tell(`session ${id} returned`);
}

function compareTranscripts(state: StorageState, before: StorageState, tell: Tell): void {
    for (const [id, { messages }] of Object.entries(before.sessionMessages)) {
        const entry = state.sessionMessages[id];
        if (entry && entry.messages.length < messages.length && countWords(entry.messages) < countWords(messages)) {
            tell(`messages of ${id} vanished`);
        }
        if (entry && !state.sessions[id]) tell(`deleted session ${id} has a transcript`);
    }
}

/** Agent events are not counted: the line that asks to send a message again vanishes once that message has arrived. */
const countWords = (messages: readonly Message[]) => messages.filter(({ kind }) => kind !== 'agent-event').length;
