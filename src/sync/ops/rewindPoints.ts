import { t } from '@/text/t';
import {
    claudeListRewindPoints,
    codexListRewindPoints,
    type ForkOptions,
    type SessionForkSource,
} from './conversations';

/** A turn after which a copy of the conversation can end. */
export interface RewindPoint {
    /** Of the turn's last entry, as the agent knows it. */
    id: string;
    /** What the user wrote to begin the turn. */
    text: string;
    timestamp: number;
}

export interface RewindPointList {
    points: readonly RewindPoint[];
    /** Why there are none. */
    error: string | null;
}

/** Newest first: the computer tells them in the order in which they came. */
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
