import type { Metadata } from '@/wire/metadata';
import type { AgentModeKey, AgentModes, Session, UnwrittenModes } from '../records';

/**
 * The modes that were chosen on this device and are not in the session's record yet. Each goes with all that the record may
 * say until then: what it said before, and what this device has sent since. Whatever else it says, somebody has chosen on
 * another device. An empty list goes with a mode that nobody has chosen here, but that follows what was answered elsewhere:
 * it yields to any newer record.
 */

const KEYS: readonly AgentModeKey[] = ['permissionMode', 'modelMode', 'effortLevel'];

type Choices = Pick<Session, AgentModeKey | 'unwrittenModes'>;
type Said = UnwrittenModes[AgentModeKey];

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
    isFollowing: boolean,
) {
    return revise({ ...session, ...chosen }, (key, said) => {
        if (chosen[key] === undefined) return said;
        if (isFollowing) return [];
        return said?.length ? said : [session.metadata?.[key] ?? null];
    });
}

/** While they are sent. If the answer is lost, nobody knows whether the record holds them. */
export function noteAgentModePush(session: Choices) {
    return revise(session, (key, said) => (said?.length ? [...new Set([...said, session[key] ?? null])] : said));
}

/** The record has held this before what it says now: somebody has overruled a choice that it bears. A newer one stays. */
export function clearOverruledModes(session: Choices, earlier: Metadata) {
    return revise(session, (key, said) => (earlier[key] === session[key] ? undefined : said));
}

export function isAgentModePushPending(session: Choices | undefined, key: AgentModeKey): boolean {
    return session?.unwrittenModes?.[key] !== undefined;
}

/**
 * The modes of a session with this record. One that it does not name stays. With a newer version nothing that was sent
 * before can change the record any more: it says just this.
 */
export function clearAgentModePushPending(
    held: Choices | undefined,
    record: Metadata | null,
    isNewer: boolean,
): Choices {
    const merged: Choices = { ...held };
    const isNews = (key: AgentModeKey) => {
        const said = held?.unwrittenModes?.[key];
        return record?.[key] !== undefined && (said?.length === 0 ? isNewer : !said?.includes(record[key]));
    };
    for (const key of KEYS) merged[key] = (isNews(key) ? record?.[key] : held?.[key]) ?? null;
    merged.unwrittenModes = revise(merged, (key, said) => {
        if (isNews(key)) return undefined;
        return said && isNewer && record?.[key] !== undefined ? [record[key]] : said;
    });
    return merged;
}
