import { deepEqual } from '@/utils/values/deepEqual';
import type { Metadata } from '@/wire/metadata';
import type { AgentModeKey, AgentModes, ModeMeaning, Session, UnwrittenMode, UnwrittenModes } from '../records';

/**
 * Modes that were chosen on this device and are not in the session's record yet, as `unwrittenModes` keeps them. Until
 * a mode is written, the record may hold the one before the choice, and those that this device has sent since.
 */

const KEYS: readonly AgentModeKey[] = ['permissionMode', 'modelMode', 'effortLevel'];

/** The modes that an answer may give to an agent that leaves its plan. */
const ANSWERED = ['default', 'acceptEdits', 'bypassPermissions'];

type Choices = Pick<Session, AgentModeKey | 'unwrittenModes'>;
type Recorded = Pick<Session, 'metadata' | 'metadataVersion'>;

/**
 * Whether somebody may have chosen a permission mode between two versions of the record, perhaps the same one again. A
 * chosen mode is written on its own. So if the next version has changed only something else, such as the title or the
 * model, nobody has.
 */
export function mayHoldNewChoice(before: Recorded | undefined, now: Recorded): boolean {
    const steps = now.metadataVersion - (before?.metadataVersion ?? -1);
    if (steps !== 1) return steps > 0;
    const [old, next] = [before?.metadata, now.metadata];
    return old?.permissionMode !== next?.permissionMode || deepEqual(old, next);
}

/** Applies a change to each pending mode. A choice that the record certainly holds is no longer pending. */
function revise(
    session: Choices,
    change: (key: AgentModeKey, mode: UnwrittenMode | undefined) => UnwrittenMode | undefined,
): UnwrittenModes | undefined {
    const pending: UnwrittenModes = {};
    for (const key of KEYS) {
        const mode = change(key, session.unwrittenModes?.[key]);
        const isWritten = mode?.meaning === 'chosen' && mode.mayHold.every((value) => value === (session[key] ?? null));
        if (mode && !isWritten) pending[key] = mode;
    }
    return Object.keys(pending).length > 0 ? pending : undefined;
}

const sentBefore = (before: UnwrittenMode | undefined, recorded: string | null) =>
    before?.meaning === 'chosen' ? before.mayHold.filter((value) => value !== recorded) : [];

/** The pending modes after a choice on this device. */
export function markAgentModePushPending(
    session: Choices & Pick<Session, 'metadata'>,
    chosen: AgentModes,
    meaning: ModeMeaning,
) {
    return revise({ ...session, ...chosen }, (key, before) => {
        if (chosen[key] === undefined) return before;
        const recorded = session.metadata?.[key] ?? null;
        // A choice that is being written may reach the record after this change, and is no news then.
        if (meaning === 'following') return { meaning, mayHold: sentBefore(before, recorded) };
        let mayHold = before?.mayHold ?? [recorded];
        // The mode so far only followed an answer, but it may have been sent as well.
        if (before?.meaning === 'following') mayHold = [recorded, session[key] ?? null];
        if (meaning === 'against an answer' && key === 'permissionMode') {
            return { meaning, mayHold: [...mayHold, ...ANSWERED] };
        }
        return { meaning: before?.meaning === 'against an answer' ? before.meaning : 'chosen', mayHold };
    });
}

/** The pending modes while they are sent. If the relay's answer is lost, the record may or may not hold them. */
export function noteAgentModePush(session: Choices) {
    return revise(session, (key, mode) => {
        if (!mode || mode.meaning === 'following') return mode;
        return { ...mode, mayHold: [...new Set([...mode.mayHold, session[key] ?? null])] };
    });
}

/**
 * The pending modes after an earlier version of the record has become known. If that version held the choice, somebody
 * has overruled it since, and it is no longer pending. A newer choice stays pending, and so does a choice against an
 * answer, unless this device wrote that version.
 */
export function clearOverruledModes(session: Choices, earlier: Metadata, isWrittenHere: boolean) {
    return revise(session, (key, mode) => {
        const isSettled = earlier[key] === session[key] && (isWrittenHere || mode?.meaning !== 'against an answer');
        return isSettled ? undefined : mode;
    });
}

export function isAgentModePushPending(session: Choices | undefined, key: AgentModeKey): boolean {
    return session?.unwrittenModes?.[key] !== undefined;
}

/**
 * Merges the modes of the session's record with those that were chosen here. A mode that the record does not name
 * stays. Once the version is newer, no earlier write of this device can still change the record, so of the values that
 * it may hold only the present one remains.
 */
export function clearAgentModePushPending(held: (Choices & Recorded) | undefined, now: Recorded): Choices {
    const { metadata: record, metadataVersion } = now;
    const isNewer = metadataVersion > (held?.metadataVersion ?? -1);
    const isChosenAnew = held?.unwrittenModes !== undefined && mayHoldNewChoice(held, now);
    const merged: Choices = { ...held };
    const isNews = (key: AgentModeKey) => {
        if (record?.[key] === undefined) return false;
        const pending = held?.unwrittenModes?.[key];
        const isOwn = pending?.mayHold.includes(record[key]);
        return pending?.meaning === 'following' ? isChosenAnew && !isOwn : !isOwn;
    };
    for (const key of KEYS) merged[key] = (isNews(key) ? record?.[key] : held?.[key]) ?? null;
    // An unreadable record tells nothing. It may also be that of a Kez session, which keeps its pending modes.
    if (!record) return merged;
    merged.unwrittenModes = revise(merged, (key, mode) => {
        if (!mode || isNews(key)) return undefined;
        if (mode.meaning === 'following') return isNewer ? { ...mode, mayHold: [] } : mode;
        // While another phone may still follow the answer, a choice that was made against it stays pending. That is over
        // when exactly one new version has come, and it holds a choice. A version that holds none is the agent's own,
        // and of several versions nobody knows who wrote which.
        const isOneWrite = metadataVersion === (held?.metadataVersion ?? -1) + 1;
        const isHeard =
            mode.meaning === 'chosen' || (mode.meaning === 'against an answer' && isChosenAnew && isOneWrite);
        const value = record[key];
        return isHeard && isNewer && value !== undefined ? { meaning: 'chosen', mayHold: [value] } : mode;
    });
    return merged;
}
