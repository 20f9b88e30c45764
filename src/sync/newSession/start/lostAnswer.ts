import { untilAppIsUsed } from '@/platform/app/untilAppIsUsed';
import { delay } from '@/utils/async/time';
import { normalizePathForComparison } from '@/utils/paths/comparePaths';
import { agentTypeOf } from '../../agents/agentTypeOf';
import { engineAccess } from '../../engineAccess';
import { namedSessions } from '../../ops/spawnSession';
import type { Session } from '../../records';
import { storage } from '../../storage/storage';
import type { StartPlan } from './startPlan';
import { lookWhetherUnused } from './unusedSession';

/** A computer was asked for a session, and the line went before its answer came: there may be one all the same. */

const SEARCH_MS = 30_000;
const PAUSE_MS = 2_000;

/**
 * Looks again and again, until half a minute after the request. One more look follows the end of that time, when somebody
 * uses the app: a phone that has slept finds the time over without having looked.
 */
export async function lookForHalfAMinute<Found>(
    askedAt: number,
    look: () => Promise<Found | undefined>,
    isAwaited: () => boolean,
): Promise<Found | undefined> {
    while (isAwaited()) {
        const isLast = Date.now() - askedAt >= SEARCH_MS;
        if (isLast) await untilAppIsUsed();
        const found = await look();
        if (found !== undefined || isLast) return isAwaited() ? found : undefined;
        await delay(PAUSE_MS);
    }
    return undefined;
}

/** What is known of a request whose session nobody has named. */
export interface UnnamedStart {
    plan: Pick<StartPlan, 'harness' | 'machine'>;
    directory: string;
    askedAt: number;
    /** The phone knew them before. */
    knownIds: ReadonlySet<string>;
}

/** So far the relay's clock may be behind the phone's. */
const CLOCKS_APART_MS = 60_000;

/** Whether the session may be the one that was made for the request. */
export function fitsStart(
    { id, metadata, createdAt }: Session,
    { plan: { harness, machine }, directory, askedAt, knownIds }: UnnamedStart,
): boolean {
    if (knownIds.has(id) || namedSessions.has(id)) return false;
    if (createdAt < askedAt - CLOCKS_APART_MS || metadata?.machineId !== machine.id) return false;
    const folderOf = (path: string) => normalizePathForComparison(path, machine.metadata?.homeDir);
    return agentTypeOf(metadata) === harness && folderOf(metadata.path) === folderOf(directory);
}

/** A phone that was just taken out may take some seconds to find its line, and has no other look. */
const LIST_PATIENCE_MS = 15_000;

/** The one session that fits, and that nobody uses. Undefined where there are two, as either may be somebody else's. */
export async function findUnnamedSession(start: UnnamedStart): Promise<string | undefined> {
    await Promise.race([engineAccess().refreshSessions(), delay(LIST_PATIENCE_MS)]);
    const [found, another] = Object.values(storage.getState().sessions).filter((session) => fitsStart(session, start));
    if (!found || another) return undefined;
    return (await lookWhetherUnused(found.id)) === 'unused' ? found.id : undefined;
}
