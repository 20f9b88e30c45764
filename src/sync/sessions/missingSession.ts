import type { Session } from '../records';

/** An empty session, for a screen whose session has not been loaded yet or no longer exists. */
export const MISSING_SESSION: Readonly<Session> = Object.freeze({
    id: '',
    seq: 0,
    createdAt: 0,
    updatedAt: 0,
    active: false,
    activeAt: 0,
    metadata: null,
    metadataVersion: 0,
    agentState: null,
    agentStateVersion: 0,
    thinking: false,
    thinkingAt: 0,
    presence: 0,
});
