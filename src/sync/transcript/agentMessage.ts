import type { NormalizedAgentMessage, NormalizedBlock } from './messageTypes';

/** What the relay itself knows of a record. Everything else is encrypted. */
export interface RecordFields {
    id: string;
    localId: string | null;
    createdAt: number;
}

type MoreFields = Partial<
    Pick<NormalizedAgentMessage, 'isSidechain' | 'agentId' | 'meta' | 'usage' | 'turn' | 'claudeUuid' | 'codexItemId'>
>;

/**
 * Writes out every field: a session has thousands of these messages, and object spread would take ten times as long.
 */
export function agentMessage(
    { id, localId, createdAt }: RecordFields,
    content: NormalizedBlock[],
    { isSidechain = false, agentId, meta, usage, turn, claudeUuid, codexItemId }: MoreFields = {},
): NormalizedAgentMessage {
    return {
        id,
        localId,
        createdAt,
        seq: undefined,
        role: 'agent',
        isSidechain,
        agentId,
        content,
        meta,
        usage,
        turn,
        claudeUuid,
        codexItemId,
    };
}
