import { untilAppIsUsed } from '@/platform/app/untilAppIsUsed';
import { delay } from '@/utils/async/time';
import { typedFolderKey } from '@/utils/paths/comparePaths';
import { agentTypeOf } from '../../agents/agentTypeOf';
import { engineAccess } from '../../engineAccess';
import { namedSessions } from '../../ops/spawnSession';
import type { Session } from '../../records';
import { storage } from '../../storage/storage';
import type { StartPlan } from './startPlan';
import { lookWhetherUnused } from './unusedSession';

/**
 * Looks for the session of a start whose answer was lost with the connection: the computer may have made it all the
 * same.
 */

const SEARCH_MS = 30_000;
/** The wait for the answer may have taken longer than the whole search, and a slow agent comes up just after it. */
const LEAST_SEARCH_MS = 10_000;
const PAUSE_MS = 2_000;

/**
 * Called once the answer is given up. Calls `look` until it finds something or half a minute has passed since the
 * request, but for ten seconds at least. One more look follows after that time, as soon as somebody uses the app: a
 * phone that has slept may find the time over without having looked.
 */
export async function lookForAWhile<Found>(
    askedAt: number,
    look: () => Promise<Found | undefined>,
    isSought: () => boolean,
): Promise<Found | undefined> {
    const end = Math.max(askedAt + SEARCH_MS, Date.now() + LEAST_SEARCH_MS);
    while (isSought()) {
        const isLast = Date.now() >= end;
        if (isLast) await untilAppIsUsed();
        const found = await look();
        if (found !== undefined || isLast) return isSought() ? found : undefined;
        await delay(PAUSE_MS);
    }
    return undefined;
}

/** What is known of a start for which no computer has returned a session id. */
export interface UnnamedStart {
    plan: Pick<StartPlan, 'harness' | 'machine'>;
    directory: string;
    askedAt: number;
    /** The sessions that the phone knew before the request. */
    knownIds: ReadonlySet<string>;
}

/** How far the relay's clock may be behind the phone's. */
const CLOCKS_APART_MS = 60_000;

/** Whether the session may be the one that was made for the request. */
export function fitsStart(
    { id, metadata, createdAt }: Session,
    { plan: { harness, machine }, directory, askedAt, knownIds }: UnnamedStart,
): boolean {
    if (knownIds.has(id) || namedSessions.has(id)) return false;
    if (createdAt < askedAt - CLOCKS_APART_MS || metadata?.machineId !== machine.id) return false;
    const folderOf = (path: string) => typedFolderKey(path, machine.metadata?.homeDir);
    return agentTypeOf(metadata) === harness && folderOf(metadata.path) === folderOf(directory);
}

/** This may be the only look, and a phone that was just taken out of a pocket may need some seconds to connect. */
const LIST_PATIENCE_MS = 15_000;

/**
 * The session that fits the start, if nobody has used it. Undefined if two sessions fit, as either may be somebody
 * else's.
 */
export async function findUnnamedSession(start: UnnamedStart): Promise<string | undefined> {
    await Promise.race([engineAccess().refreshSessions(), delay(LIST_PATIENCE_MS)]);
    const [found, another] = Object.values(storage.getState().sessions).filter((session) => fitsStart(session, start));
    if (!found || another) return undefined;
    return (await lookWhetherUnused(found.id)) === 'unused' ? found.id : undefined;
}
