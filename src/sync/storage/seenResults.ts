import { ownEntry } from '@/utils/values/ownEntry';
import type { Session } from '../records';
import { loadSessionSeenAt, saveSessionSeenAt } from './persistence';

const resultAt = ({ metadata }: Session) => metadata?.lastMeaningfulMessageAt ?? 0;

/**
 * Remembers which results this device has shown, also after the app has ended. So the app knows after a start what
 * agents have finished meanwhile. It tells nothing of sessions that were never open here.
 */
export class SeenResults {
    private readonly times = loadSessionSeenAt();

    /** Call it while the session is open: its newest result counts as seen. */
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
