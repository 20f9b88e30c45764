import { deepEqual } from '@/utils/values/deepEqual';
import type { Metadata } from '@/wire/metadata';
import type { AgentModeKey, AgentModes, Session, UnwrittenModes } from '../records';

/**
 * Modes that were chosen on this device and are not in the session's record yet, as `unwrittenModes` keeps them. Each
 * has a list of the values that the record may hold until then: the one before the choice, and those that this device
 * has sent since. Any other value was chosen on another device. An empty list marks a mode that nobody chose, but that
 * follows an answer to the agent.
 */

const KEYS: readonly AgentModeKey[] = ['permissionMode', 'modelMode', 'effortLevel'];

/**
 * Why a mode has changed. `chosen`: the user chose it. `against an answer`: the user chose it after allowing the agent
 * to leave its plan, and another phone may still set the mode of that answer. `following`: it only follows an answer,
 * and yields to any newer record in which somebody may have chosen a mode.
 */
export type ModeMeaning = 'chosen' | 'against an answer' | 'following';

/** The modes that an answer may give to an agent that leaves its plan. */
const ANSWERED = ['default', 'acceptEdits', 'bypassPermissions'];

type Choices = Pick<Session, AgentModeKey | 'unwrittenModes'>;
type Said = UnwrittenModes[AgentModeKey];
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

/** Applies a change to the list of each mode. A choice that the record certainly holds is no longer pending. */
function revise(session: Choices, change: (key: AgentModeKey, said: Said) => Said): UnwrittenModes | undefined {
    const pending: UnwrittenModes = {};
    for (const key of KEYS) {
        const said = change(key, session.unwrittenModes?.[key]);
        if (said && (said.length === 0 || said.some((value) => value !== (session[key] ?? null)))) pending[key] = said;
    }
    return Object.keys(pending).length > 0 ? pending : undefined;
}

/** The pending modes after a choice on this device. */
export function markAgentModePushPending(
    session: Choices & Pick<Session, 'metadata'>,
    chosen: AgentModes,
    meaning: ModeMeaning,
) {
    return revise({ ...session, ...chosen }, (key, said) => {
        if (chosen[key] === undefined) return said;
        if (meaning === 'following') return [];
        // If the mode so far only followed an answer, it may have been sent as well.
        const followed = said ? [session[key] ?? null] : [];
        const answered = meaning === 'against an answer' && key === 'permissionMode' ? ANSWERED : [];
        return [...(said?.length ? said : [session.metadata?.[key] ?? null, ...followed]), ...answered];
    });
}

/** The pending modes while they are sent. If the relay's answer is lost, the record may or may not hold them. */
export function noteAgentModePush(session: Choices) {
    return revise(session, (key, said) => (said?.length ? [...new Set([...said, session[key] ?? null])] : said));
}

/**
 * Whether the mode was chosen after an answer to the agent. Then it has to be written even if the record names the same
 * mode already.
 */
const isAgainstAnswer = (said: Said) => ANSWERED.every((mode) => said?.includes(mode));

/**
 * The pending modes after an earlier version of the record has become known. If that version held the choice, somebody
 * has overruled it since, and it is no longer pending. A newer choice stays pending, and so does a choice against an
 * answer, unless this device wrote that version.
 */
export function clearOverruledModes(session: Choices, earlier: Metadata, isWrittenHere: boolean) {
    return revise(session, (key, said) => {
        const isSettled = earlier[key] === session[key] && (isWrittenHere || !isAgainstAnswer(said));
        return isSettled ? undefined : said;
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
        const said = held?.unwrittenModes?.[key];
        return record?.[key] !== undefined && (said?.length === 0 ? isChosenAnew : !said?.includes(record[key]));
    };
    for (const key of KEYS) merged[key] = (isNews(key) ? record?.[key] : held?.[key]) ?? null;
    merged.unwrittenModes = revise(merged, (key, said) => {
        if (isNews(key)) return undefined;
        // A choice against an answer stays pending until a single new version holds a choice. After a write by the
        // agent alone another phone may still follow the answer, and with several new versions nobody knows who wrote
        // them.
        const isOneWrite = metadataVersion === (held?.metadataVersion ?? -1) + 1;
        if (isAgainstAnswer(said) && !(isChosenAnew && isOneWrite)) return said;
        return said?.length && isNewer && record?.[key] !== undefined ? [record[key]] : said;
    });
    return merged;
}
