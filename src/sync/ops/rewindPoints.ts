import { t } from '@/text/t';
import {
    claudeListRewindPoints,
    codexListRewindPoints,
    type ForkOptions,
    type SessionForkSource,
} from './conversations';

/** A turn after which a copy of the conversation can end. */
export interface RewindPoint {
    /** The agent's own id of the turn's last entry. */
    id: string;
    /** What the user wrote to begin the turn. */
    text: string;
    timestamp: number;
}

export interface RewindPointList {
    points: readonly RewindPoint[];
    /** Why the points could not be listed. */
    error: string | null;
}

/** Returns the newest point first. The computer lists the oldest first. */
export async function listRewindPoints(source: SessionForkSource | null): Promise<RewindPointList> {
    if (!source) return { points: [], error: t('session.forkErrorMissingMetadata') };
    const answer = source.kind === 'codex' ? await codexListRewindPoints(source) : await claudeListRewindPoints(source);
    if (answer.type !== 'success') return { points: [], error: answer.errorMessage };
    const points = answer.points.map((point) => ({
        id: 'itemId' in point ? point.itemId : point.uuid,
        text: point.text,
        timestamp: point.timestamp,
    }));
    return { points: points.reverse(), error: null };
}

export function cutAfter({ kind }: SessionForkSource, pointId: string): ForkOptions {
    return kind === 'codex' ? { cutAfterItemId: pointId } : { cutAfterUuid: pointId };
}
