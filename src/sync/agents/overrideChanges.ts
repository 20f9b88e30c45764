import { deepEqual } from '@/utils/values/deepEqual';
import { type Fields, fieldsOf } from '@/utils/values/fields';
import type { AgentDefaultOverrides } from './agentDefaults';

/**
 * Changes to the overrides that still wait for the relay. They have the type of overrides, but hold only the fields
 * that were changed, so that whatever another device has changed meanwhile stays. An empty text stands for a value that
 * was removed.
 */
const TAKEN_BACK = '';

const keysOf = (...records: Fields[]) => new Set(records.flatMap((record) => Object.keys(record)));

export function changesOfOverrides(before: AgentDefaultOverrides, after: AgentDefaultOverrides): AgentDefaultOverrides {
    return mapAgents(keysOf(before, after), (agent) => {
        const [earlier, later] = [fieldsOf(before[agent]), fieldsOf(after[agent])];
        const changed = [...keysOf(earlier, later)].filter((field) => !deepEqual(earlier[field], later[field]));
        return Object.fromEntries(changed.map((field) => [field, later[field] ?? TAKEN_BACK]));
    });
}

/** Joins changes with later ones, while both still wait for the relay. */
export function joinOverrideChanges(first: AgentDefaultOverrides, next: AgentDefaultOverrides): AgentDefaultOverrides {
    return mapAgents(keysOf(first, next), (agent) => ({ ...fieldsOf(first[agent]), ...fieldsOf(next[agent]) }));
}

/** Applies the changes. `overrides` may come from another device, and hold fields that this one cannot read. */
export function changeOverrides(overrides: unknown, changes: AgentDefaultOverrides): AgentDefaultOverrides {
    const changed = mapAgents(keysOf(changes), (agent) => {
        const entry = { ...fieldsOf(fieldsOf(overrides)[agent]), ...fieldsOf(changes[agent]) };
        return Object.fromEntries(Object.entries(entry).filter(([, value]) => value !== TAKEN_BACK));
    });
    const others = Object.entries(fieldsOf(overrides)).filter(([agent]) => !Object.hasOwn(changes, agent));
    return { ...Object.fromEntries(others), ...changed };
}

/** An agent without any field gets no entry. */
function mapAgents(agents: Iterable<string>, entryOf: (agent: string) => Fields): AgentDefaultOverrides {
    const entries = Array.from(agents, (agent) => [agent, entryOf(agent)] as const);
    return Object.fromEntries(entries.filter(([, entry]) => Object.keys(entry).length > 0));
}
