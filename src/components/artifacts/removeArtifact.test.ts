/*
 * Checks that a document is forgotten locally once the relay has deleted it or no longer has it,
 * and kept when the relay refuses.
 */
import { expect, it, vi } from 'vitest';
import { sync } from '@/sync/sync';
import { removeArtifact } from './removeArtifact';

it.each([
    [200, ['a']],
    [404, ['a']],
    [403, []],
])('after the answer %s the engine forgets %j', async (status, forgotten) => {
    vi.spyOn(sync, 'getCredentials').mockReturnValue({ token: 'token', secret: 'secret' });
    vi.stubGlobal('fetch', async () => new Response('{}', { status }));
    const forget = vi.spyOn(sync, 'forgetArtifact').mockReturnValue();
    // Calls counted for an earlier row must not reach this one.
    forget.mockClear();
    // The 403 row rejects, and the expectation must still run.
    await removeArtifact('a').catch(() => {});
    expect(forget.mock.calls.flat()).toEqual(forgotten);
});
