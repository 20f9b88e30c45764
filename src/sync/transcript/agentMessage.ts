import type { NormalizedAgentMessage, NormalizedBlock } from './messageTypes';

/** What the relay tells of a record. */
export interface RecordFields {
    id: string;
    localId: string | null;
    createdAt: number;
}

type MoreFields = Partial<
    Pick<NormalizedAgentMessage, 'isSidechain' | 'agentId' | 'meta' | 'usage' | 'turn' | 'claudeUuid' | 'codexItemId'>
>;

/** Written out in full: a session has thousands of these, and spreading parts together costs ten times as much. */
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
