import { isKezMetadataV1 } from '../agents/kezMetadata';
import { engineAccess } from '../engineAccess';
import { type AgentModeKey, clearAgentModePushPending, markAgentModePushPending } from '../storage/pushPending';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';
import { kezComposerSetMode } from './kezComposer';
import { writeSessionMetadata } from './sessionMetadata';

/** Null clears a choice; an absent key leaves it alone. */
export type AgentModes = Partial<Record<AgentModeKey, string | null>>;

const KEYS: readonly AgentModeKey[] = ['permissionMode', 'modelMode', 'effortLevel'];

/** The screens show the choice at once; the session's computer learns of it through the metadata. */
export function sessionSetAgentModes(sessionId: string, modes: AgentModes): void {
    const session = sessionOf(sessionId);
    if (isKezMetadataV1(session?.metadata)) {
        kezComposerSetMode(sessionId, modes);
        return;
    }
    const patch: AgentModes = {};
    for (const key of KEYS) {
        const value = modes[key];
        if (value === undefined) continue;
        const isKnown = value === (session?.[key] ?? null) && value === (session?.metadata?.[key] ?? null);
        if (!isKnown) patch[key] = value;
    }
    const keys = KEYS.filter((key) => key in patch);
    if (keys.length === 0) return;

    storage.getState().updateSessionAgentModes(sessionId, patch);
    markAgentModePushPending(sessionId, keys);
    sessionUpdateAgentModesMetadata(sessionId, patch)
        .catch((error) => {
            console.error(`Failed to sync agent modes for session ${sessionId}`, error);
        })
        .finally(() => clearAgentModePushPending(sessionId, keys));
}

export async function sessionUpdateAgentModesMetadata(
    sessionId: string,
    modes: AgentModes,
    attempts?: number,
): Promise<void> {
    const cipher = engineAccess().encryption.getSessionEncryption(sessionId);
    const session = sessionOf(sessionId);
    if (!cipher || !session?.metadata) throw new Error(`Session ${sessionId} is not ready for metadata updates`);

    const patch = { ...modes };
    const rebase = () => {
        // What was chosen anew meanwhile travels with its own write; the older value must not follow it.
        const current = sessionOf(sessionId);
        for (const key of KEYS) if (key in patch && patch[key] !== (current?.[key] ?? null)) delete patch[key];
        return Object.keys(patch).length === 0 ? null : patch;
    };
    await writeSessionMetadata(session, cipher, { ...patch }, rebase, attempts);
}
