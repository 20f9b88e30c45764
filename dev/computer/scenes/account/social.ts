/*
 * Fills the account's social side with four test accounts in different relations to it. Each gets
 * a profile with a GitHub login, then friend requests are sent from one side or the other. A
 * friendship takes an `add` from both sides, so a single `add` leaves an open request.
 */
import { openTestAccount } from '../../testAccount';
import type { Scene } from '../scene';

const PEOPLE = [
    { login: 'grace', name: 'Grace', bio: 'Writes compilers' },
    { login: 'linus', name: 'Linus', bio: null },
    { login: 'margaret', name: 'Margaret', bio: 'Flew to the moon' },
    { login: 'edsger', name: 'Edsger', bio: 'Goes to nothing' },
] as const;

export const social: Scene = {
    name: 'social',
    help: 'Other accounts: one asks to be a friend, one is asked, one is a friend, one is a stranger to search for',
    run: async ({ account, relay }) => {
        const connect = (
            profile: typeof account.profile,
            person: { login: string; name: string; bio: string | null },
        ) => profile.write({ firstName: person.name, github: { id: person.login.length, avatar_url: '', ...person } });
        // Gives the account a login of its own only if it has none, so an existing GitHub profile
        // is kept.
        if (!account.profile.read().github) connect(account.profile, { login: 'ada', name: 'Ada', bio: null });
        const others = await Promise.all(
            PEOPLE.map(async (person) => {
                const other = (await openTestAccount(relay, person.login)).account;
                connect(other.profile, person);
                return other;
            }),
        );
        // `Promise.all` keeps the order of `PEOPLE`, whichever account opens first. Edsger, the
        // fourth, is left out because he stays a stranger.
        const [grace, linus, margaret] = others;
        // Asks only while there is no relation yet, so a second run does not ask again.
        if (account.friends.status(grace!.id) === 'none') grace!.friends.add(account.id);
        account.friends.add(linus!.id);
        account.friends.add(margaret!.id);
        // Has to follow the account's own `add`, which is the request that Margaret accepts here.
        // If the two are friends already, the status is no longer `pending` and nothing happens.
        if (margaret!.friends.status(account.id) === 'pending') margaret!.friends.add(account.id);
        return 'Grace asks, Linus is asked, Margaret is a friend, Edsger can be found, and so can you as "ada"';
    },
};
