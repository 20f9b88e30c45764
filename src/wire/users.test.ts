/*
 * Parses a profile whose four text fields hold a million characters each, and expects them
 * shortened to fit 5,000 characters in all, not refused.
 */
import { expect, it } from 'vitest';
import { UserProfileSchema } from './users';

it('keeps a stranger with endless names and bio, in a size that a row can lay out', () => {
    const endless = 'a'.repeat(1_000_000);
    const words = { firstName: endless, lastName: endless, username: endless, bio: endless };
    const user = UserProfileSchema.parse({ id: 'ada', avatar: null, status: 'pending', ...words });
    expect(JSON.stringify(user).length).toBeLessThan(5_000);
});
