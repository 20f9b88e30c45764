/*
 * Holds the profile of one account, which starts without names, picture, GitHub or services.
 * Writes merge changes into it and push them to the clients, and the route returns the current
 * state.
 */
import type { Profile } from '@/sync/storage/profile';
import type { AccountContext } from '../accountContext';
import { accountRoute, type Route } from '../http/route';

export class AccountProfile {
    private profile: Profile;

    constructor(private context: AccountContext) {
        this.profile = {
            id: context.accountId,
            timestamp: context.now(),
            firstName: null,
            lastName: null,
            avatar: null,
            github: null,
            connectedServices: [],
        };
    }

    read(): Profile {
        return this.profile;
    }

    /**
     * Pushes "update-account" with the changes. Services are not pushed: the app finds them when it next loads the
     * profile.
     */
    write(changes: Partial<Omit<Profile, 'id' | 'timestamp'>>): void {
        // Replaces the object instead of changing it, so a profile read earlier keeps its old
        // values. The timestamp moves even when nothing is pushed.
        this.profile = { ...this.profile, ...changes, timestamp: this.context.now() };
        const { connectedServices: _, ...pushed } = changes;
        // A write of services alone leaves nothing to push. One of `{ github: null }` does push,
        // since the key counts and not its value.
        if (Object.keys(pushed).length > 0) {
            this.context.push(null, () => ({ t: 'update-account', id: this.context.accountId, ...pushed }));
        }
    }
}

export const profileRoutes: Route[] = [
    accountRoute({ method: 'GET', path: '/v1/account/profile', answer: ({ account }) => account.profile.read() }),
];
