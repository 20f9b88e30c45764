import { ownEntry } from '@/utils/values/ownEntry';
import type { Session } from '../records';
import { loadSessionSeenAt, saveSessionSeenAt } from './persistence';

const resultAt = ({ metadata }: Session) => metadata?.lastMeaningfulMessageAt ?? 0;

/**
 * Which results this device has shown. What an agent finished while the app was closed is told from that, and a mark
 * outlives the end of the app. Of a session that was never open here it knows nothing.
 */
export class SeenResults {
    private readonly times = loadSessionSeenAt();

    /** The session is open. */
    see(session: Session): void {
        if (ownEntry(this.times, session.id) === resultAt(session)) return;
        this.times[session.id] = resultAt(session);
        saveSessionSeenAt(this.times);
    }

    hasNewer(session: Session): boolean {
        const seenAt = ownEntry(this.times, session.id);
        return seenAt !== undefined && resultAt(session) > seenAt;
    }

    forget(isGone: (sessionId: string) => boolean): void {
        const ids = Object.keys(this.times).filter(isGone);
        if (ids.length === 0) return;
        for (const id of ids) delete this.times[id];
        saveSessionSeenAt(this.times);
    }
}
