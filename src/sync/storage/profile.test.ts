/*
 * Checks how a profile is read from unknown input and which name, picture and bio come out of it.
 * The cases start from the defaults and override a few fields, so that a single fallback or faulty
 * field shows. The reading test silences the console to inspect what was reported.
 */
import { expect, it, vi } from 'vitest';
import { getAvatarUrl, getBio, getDisplayName, type Profile, profileDefaults, profileParse } from './profile';

/**
 * The empty name and bio matter: the getters must pass over them just as they do over null.
 */
const github = { id: 1, login: 'ada', name: '', avatar_url: 'https://pictures.example/ada', bio: '' };
const avatar = { width: 1, height: 1, thumbhash: '', path: '', url: '' };

it.each<[Partial<Profile>, string | null]>([
    [{ firstName: 'Ada', lastName: null }, 'Ada'],
    [{ firstName: 'Ada', lastName: 'L.' }, 'Ada L.'],
    [{ firstName: '', lastName: '', github: { ...github, name: 'Ada of GitHub' } }, 'Ada of GitHub'],
    [{ firstName: '', lastName: '', github }, 'ada'],
    [profileParse({ ...profileDefaults, github: { ...github, name: null, email: null, bio: null } }), 'ada'],
    [profileParse({ ...profileDefaults, github: { ...github, name: 'a'.repeat(1_000_000) } }), 'a'.repeat(1_000)],
    [{ firstName: '', lastName: '' }, null],
])('names the account of %j', (fields, name) => {
    expect(getDisplayName({ ...profileDefaults, ...fields })).toBe(name);
});

it('falls back to the GitHub picture, and to nothing for empty texts', () => {
    expect(getAvatarUrl({ ...profileDefaults, avatar, github })).toBe(github.avatar_url);
    expect(getAvatarUrl({ ...profileDefaults, avatar })).toBeNull();
    expect(getBio({ ...profileDefaults, github })).toBeNull();
});

it('reads what fits of a profile, and gives the defaults for the rest', () => {
    // Without connectedServices the default must come back, while the unknown extra must not.
    const { connectedServices, ...older } = profileDefaults;
    expect(profileParse({ ...older, id: 'a', extra: 1 })).toEqual({ ...profileDefaults, id: 'a' });

    const line = vi.spyOn(console, 'error').mockImplementation(() => {});
    const picture = { width: 1, height: 1, path: 'p', url: 'u' };
    // The avatar lacks only its thumbhash and is kept, but one bad id costs the whole github
    // entry.
    const odd = { ...profileDefaults, id: 'a', timestamp: 'now', avatar: picture, github: { ...github, id: 'one' } };
    expect(profileParse(odd)).toEqual({ ...profileDefaults, id: 'a', avatar: picture });
    // The order is that of the schema's fields, not of the input.
    expect(line.mock.calls.map(([words]) => words)).toEqual([
        "Failed to parse the profile's timestamp:",
        "Failed to parse the profile's github:",
    ]);
    line.mockRestore();
});
