/*
 * Follows the one request that the module holds as it is repeated, replaced, completed or
 * released. The mocks stand for stopping and keeping a session, so their call counts show its
 * fate.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import {
    buildSpawnRequestSignature,
    completeSpawnRequest,
    getSpawnedSessionId,
    releaseSpawnedSession,
    rememberSpawnedSession,
    resolveSpawnRequestId,
} from './spawnRequestId';

const abandon = vi.fn();
const release = vi.fn();

beforeEach(() => {
    // The module's state outlives a test. Without an id this drops whatever request is left,
    // calling neither callback.
    completeSpawnRequest();
    vi.clearAllMocks();
});

it('the same choices keep their request and its session; others stop what nobody used', () => {
    const id = resolveSpawnRequestId('a');
    rememberSpawnedSession(id, 's1', abandon, release);
    expect(resolveSpawnRequestId('a')).toBe(id);
    expect(getSpawnedSessionId(id)).toBe('s1');
    expect(abandon).not.toHaveBeenCalled();

    const other = resolveSpawnRequestId('b');
    expect(other).not.toBe(id);
    expect(abandon).toHaveBeenCalledTimes(1);
    expect(getSpawnedSessionId(id)).toBeUndefined();

    // This answer for "a" comes after "b" has taken its place, so its session is abandoned at
    // once. Completing the outdated id then leaves "b" current.
    rememberSpawnedSession(id, 's2', abandon, release);
    expect(abandon).toHaveBeenCalledTimes(2);
    completeSpawnRequest(id);
    expect(resolveSpawnRequestId('b')).toBe(other);
});

it('a session that is used stays', () => {
    rememberSpawnedSession(resolveSpawnRequestId('a'), 's1', abandon, release);
    releaseSpawnedSession('s2');
    expect(release).not.toHaveBeenCalled();
    releaseSpawnedSession('s1');
    // The first release has already forgotten the request, so this one finds nothing, and "b" has
    // no session to abandon.
    releaseSpawnedSession('s1');
    expect(release).toHaveBeenCalledTimes(1);
    resolveSpawnRequestId('b');
    expect(abandon).not.toHaveBeenCalled();
});

it('the signature names every choice, and what is missing as empty', () => {
    const choices = { agent: 'kez', place: '/a', effort: null };
    // Each choice has a fixed place: null and absent ones both become "", so the others do not
    // shift.
    expect(buildSpawnRequestSignature(choices)).toBe('["","kez","/a","","","","",""]');
    expect(
        buildSpawnRequestSignature({ ...choices, machineId: 'm', worktree: 'w', bot: { name: 'Bo', faceSeed: 'f' } }),
    ).toBe('["m","kez","/a","w","","","",["Bo","f"]]');
});
