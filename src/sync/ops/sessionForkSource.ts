import type { Session } from '../records';
import type { SessionForkSource } from './conversations';

const isPresent = (value: string | null | undefined): value is string => !!value?.trim();

/** The session's conversation, ready to be copied. Null if its agent keeps none that can be copied. */
export function getSessionForkSource({ id, metadata }: Pick<Session, 'id' | 'metadata'>): SessionForkSource | null {
    const { machineId, path, flavor, claudeSessionId, codexThreadId } = metadata ?? {};
    if (!isPresent(machineId) || !isPresent(path)) return null;
    const place = { sessionId: id, machineId, directory: path };
    if (flavor === 'codex') return isPresent(codexThreadId) ? { ...place, kind: 'codex', codexThreadId } : null;
    return isPresent(claudeSessionId) ? { ...place, kind: 'claude', claudeSessionId } : null;
}
