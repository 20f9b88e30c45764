/*
 * Keeps the relationships between accounts and lets one account ask, accept, refuse, withdraw,
 * look up and search others. The statuses live in one store shared through the neighbours, while
 * each account has its own view that reads and writes it from its own side. A change resolves both
 * accounts, picks the new pair of statuses from the one the caller currently sees, stores both
 * directions and then pushes an update to both accounts. The routes run such a change first and
 * afterwards read the other profile, so the answer carries the new status.
 */
import { z } from 'zod';
import type { RelationshipStatus, UserProfile } from '@/wire/users';
import type { Account, AccountContext } from '../accountContext';
import { id } from '../http/fields';
import { accountRoute, found, Refusal, type Route } from '../http/route';

/** The relationships between all accounts of the relay. The two accounts of a pair may see different statuses. */
export class Relations {
    /**
     * The outer key is the viewer and the inner key the other account, so one relationship takes
     * two entries. A missing entry reads as 'none'.
     */
    private seen = new Map<string, Map<string, RelationshipStatus>>();

    status(viewer: string, other: string): RelationshipStatus {
        return this.seen.get(viewer)?.get(other) ?? 'none';
    }

    /**
     * Writes one direction only; a caller that changes a relationship must set the opposite
     * direction too.
     */
    set(viewer: string, other: string, status: RelationshipStatus): void {
        const others = this.seen.get(viewer) ?? new Map<string, RelationshipStatus>();
        this.seen.set(viewer, others.set(other, status));
    }

    /** Ids of all accounts with which the viewer has a relationship. */
    known(viewer: string): string[] {
        // Ended relationships stay in the map as 'none' and have to be filtered out. A 'rejected'
        // one is still listed.
        return [...(this.seen.get(viewer) ?? [])].filter(([, status]) => status !== 'none').map(([other]) => other);
    }
}

export interface Neighbours {
    relations: Relations;
    get(accountId: string): Account | undefined;
    all(): Account[];
}

export class Friends {
    constructor(
        private context: AccountContext,
        private neighbours: Neighbours,
    ) {}

    status(otherAccountId: string): RelationshipStatus {
        return this.neighbours.relations.status(this.context.accountId, otherAccountId);
    }

    /** Asks the other account, or accepts its request. Both must have GitHub connected. */
    add(otherAccountId: string): RelationshipStatus {
        // An unknown id is refused here, before anything has changed.
        const [self, other] = this.pair(otherAccountId);
        if (self === other) {
            throw new Refusal(400, 'You cannot add yourself');
        }
        if (self.profile.read().github === null || other.profile.read().github === null) {
            throw new Refusal(404, 'Both users must have GitHub connected');
        }
        const before = this.status(other.id);
        // Asking twice changes nothing and sends neither a push nor a feed entry again.
        if (before === 'friend' || before === 'requested') {
            return before;
        }
        // 'pending' means that the other account asked first. If A adds B, A sees 'requested' and
        // B sees 'pending'; when B then adds A, this branch makes both 'friend'.
        if (before === 'pending') {
            this.relate(self, other, 'friend', 'friend', 'updated');
            other.feed.post({ kind: 'friend_accepted', uid: self.id }, { repeatKey: `friend-accepted-${self.id}` });
        } else {
            // Reached from 'none' and from 'rejected', so an account that was refused can ask
            // again, and its 'rejected' is overwritten.
            this.relate(self, other, 'requested', 'pending', 'created');
            other.feed.post({ kind: 'friend_request', uid: self.id }, { repeatKey: `friend-request-${self.id}` });
        }
        return this.status(other.id);
    }

    /** Ends a friendship, refuses the other account's request, or withdraws this account's request. */
    remove(otherAccountId: string): RelationshipStatus {
        const [self, other] = this.pair(otherAccountId);
        const before = this.status(other.id);
        if (before === 'pending') {
            // Only the account whose request was refused goes on seeing a status.
            this.relate(self, other, 'none', 'rejected', 'updated');
        } else if (before !== 'none') {
            // Also covers 'rejected': an account that was refused clears the status it still sees
            // by removing the other one.
            this.relate(self, other, 'none', 'none', 'deleted');
        }
        return this.status(other.id);
    }

    /** Another account as this one may see it. */
    user(other: Account): UserProfile {
        // The GitHub name stands in only when the first name is null or undefined; an empty first
        // name is kept. Without GitHub, the first eight characters of the id serve as the
        // username.
        const { firstName, lastName, avatar, github } = other.profile.read();
        return {
            id: other.id,
            firstName: firstName ?? github?.name ?? '',
            lastName,
            avatar,
            username: github?.login ?? other.id.slice(0, 8),
            bio: github?.bio ?? null,
            status: this.status(other.id),
        };
    }

    known(): UserProfile[] {
        // The assertion relies on every id in the relations still belonging to an account.
        // `relate` only stores ids of accounts that `pair` has looked up.
        return this.neighbours.relations
            .known(this.context.accountId)
            .map((other) => this.user(this.neighbours.get(other)!));
    }

    find(otherAccountId: string): UserProfile {
        return this.user(found(this.neighbours.get(otherAccountId), 'User not found'));
    }

    search(query: string): UserProfile[] {
        // Every string starts with the empty string, so a blank query is excluded explicitly;
        // otherwise it would list everybody with GitHub. Accounts without GitHub give undefined
        // and drop out.
        const wanted = query.trim().toLowerCase();
        return this.neighbours
            .all()
            .filter(({ profile }) => wanted !== '' && profile.read().github?.login.toLowerCase().startsWith(wanted))
            .map((other) => this.user(other));
    }

    private pair(otherAccountId: string): [Account, Account] {
        return [
            this.neighbours.get(this.context.accountId)!,
            found(this.neighbours.get(otherAccountId), 'User not found'),
        ];
    }

    private relate(
        self: Account,
        other: Account,
        selfSees: RelationshipStatus,
        otherSees: RelationshipStatus,
        action: 'created' | 'updated' | 'deleted',
    ): void {
        // Both directions are stored before the pushes, because `user` reads the status from the
        // relations and must agree with the `status` sent beside it.
        this.neighbours.relations.set(self.id, other.id, selfSees);
        this.neighbours.relations.set(other.id, self.id, otherSees);
        const common = {
            t: 'relationship-updated' as const,
            fromUserId: self.id,
            toUserId: other.id,
            action,
            timestamp: this.context.now(),
        };
        // Each of the two accounts gets the profile of the other one, with the status as seen from its own side.
        self.context.push(null, () => ({ ...common, status: selfSees, toUser: self.friends.user(other) }));
        other.context.push(null, () => ({ ...common, status: otherSees, fromUser: other.friends.user(self) }));
    }
}

const path = '/v1/friends';

export const friendRoutes: Route[] = [
    accountRoute({ method: 'GET', path, answer: ({ account }) => ({ friends: account.friends.known() }) }),
    accountRoute({
        method: 'GET',
        path: '/v1/user/search',
        answer: ({ account, query }) => ({ users: account.friends.search(query.get('query') ?? '') }),
    }),
    accountRoute({
        method: 'GET',
        path: '/v1/user/{id}',
        answer: ({ account, params }) => ({ user: account.friends.find(params.id!) }),
    }),
    ...(['add', 'remove'] as const).map((change) =>
        accountRoute({
            method: 'POST',
            path: `${path}/${change}`,
            body: z.object({ uid: id }),
            answer: ({ account, body: { uid } }) => {
                // The status that the change returns is not used; `find` reads it anew as part of
                // the profile.
                account.friends[change](uid);
                return { user: account.friends.find(uid) };
            },
        }),
    ),
];
