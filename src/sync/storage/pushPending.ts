import { deepEqual } from '@/utils/values/deepEqual';
import type { Metadata } from '@/wire/metadata';
import type { AgentModeKey, AgentModes, Session, UnwrittenModes } from '../records';

/**
 * The modes that were chosen on this device and are not in the session's record yet. Each goes with all that the record may
 * say until then: what it said before, and what this device has sent since. Whatever else it says, somebody has chosen on
 * another device. An empty list goes with a mode that only follows an answer.
 */

const KEYS: readonly AgentModeKey[] = ['permissionMode', 'modelMode', 'effortLevel'];

/**
 * Somebody has chosen it; and if that was after they had allowed an agent to leave its plan, another phone may yet follow
 * the answer. Or it only follows what was answered, and yields to any newer record in which somebody may have chosen.
 */
export type ModeMeaning = 'chosen' | 'against an answer' | 'following';

/** What an agent may be allowed to work in. */
const ANSWERED = ['default', 'acceptEdits', 'bypassPermissions'];

type Choices = Pick<Session, AgentModeKey | 'unwrittenModes'>;
type Said = UnwrittenModes[AgentModeKey];
type Recorded = Pick<Session, 'metadata' | 'metadataVersion'>;

/**
 * Whether somebody may have chosen a permission mode between two states of the record, perhaps the same one anew. That is
 * written alone: where only something else has changed at once, such as the title or the model, nobody has.
 */
export function mayHoldNewChoice(before: Recorded | undefined, now: Recorded): boolean {
    const steps = now.metadataVersion - (before?.metadataVersion ?? -1);
    if (steps !== 1) return steps > 0;
    const [old, next] = [before?.metadata, now.metadata];
    return old?.permissionMode !== next?.permissionMode || deepEqual(old, next);
}

/** A choice that the record holds for certain is no longer pending. */
function revise(session: Choices, change: (key: AgentModeKey, said: Said) => Said): UnwrittenModes | undefined {
    const pending: UnwrittenModes = {};
    for (const key of KEYS) {
        const said = change(key, session.unwrittenModes?.[key]);
        if (said && (said.length === 0 || said.some((value) => value !== (session[key] ?? null)))) pending[key] = said;
    }
    return Object.keys(pending).length > 0 ? pending : undefined;
}

/** After a choice. */
export function markAgentModePushPending(
    session: Choices & Pick<Session, 'metadata'>,
    chosen: AgentModes,
    meaning: ModeMeaning,
) {
    return revise({ ...session, ...chosen }, (key, said) => {
        if (chosen[key] === undefined) return said;
        if (meaning === 'following') return [];
        // What was followed until now may have been sent.
        const followed = said ? [session[key] ?? null] : [];
        const answered = meaning === 'against an answer' && key === 'permissionMode' ? ANSWERED : [];
        return [...(said?.length ? said : [session.metadata?.[key] ?? null, ...followed]), ...answered];
    });
}

/** While they are sent. If the answer is lost, nobody knows whether the record holds them. */
export function noteAgentModePush(session: Choices) {
    return revise(session, (key, said) => (said?.length ? [...new Set([...said, session[key] ?? null])] : said));
}

/** The same mode, chosen again after an answer: it has to be written once more, though the record says it already. */
const isAgainstAnswer = (said: Said) => ANSWERED.every((mode) => said?.includes(mode));

/**
 * The record has held this before what it says now: somebody has overruled a choice that it bears. A newer one stays, and
 * so does one that only a record written here can settle.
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
 * The modes of a session with this record. One that it does not name stays. With a newer version nothing that was sent
 * before can change the record any more: it says just this.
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
        // What the agent alone has written keeps no other phone from following the answer. Of several records at once nobody
        // knows who wrote them.
        const isOneWrite = metadataVersion === (held?.metadataVersion ?? -1) + 1;
        if (isAgainstAnswer(said) && !(isChosenAnew && isOneWrite)) return said;
        return said?.length && isNewer && record?.[key] !== undefined ? [record[key]] : said;
    });
    return merged;
}
