/*
 * Runs the loaders of users, news, friends and the app's version against a played relay. A test
 * sets the replies in `played.answers` by method and path, calls a loader or pushes an update, and
 * then reads the store through `played.state` and the requests through `played.asked`. A reply is
 * a function that runs when the request comes in, so it can page by the cursor it is given, or let
 * something happen between request and reply. The engine is made anew and signed in before each
 * test, so nothing held carries over.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { build } from '@/constants/build';
import { sampleUser } from '../../storage/testing/sampleRecords';
import { handleReconnected } from '../lifecycle/lifecycle';
import { PlayedEngine } from '../testing/playedEngine';
import { fetchFeed } from './feed';
import { fetchFriends } from './friends';
import { fetchNativeUpdate } from './nativeUpdate';
import { assumeUsers } from './users';

let played: PlayedEngine;
beforeEach(async () => {
    played = await PlayedEngine.signedIn();
});
afterEach(() => played.close());

const user = (id: string) => sampleUser(id, 'pending');

it('looks each user up once, and writes them together', async () => {
    // Only `bo` has an answer. `gone` ends up as null in the store, and that counts as looked up:
    // the second call asks for neither of them again.
    played.answers['GET /v1/user/bo'] = () => ({ user: user('bo') });
    const write = vi.spyOn(played.state, 'applyUsers');
    await assumeUsers(played.engine, ['bo', 'gone', 'bo']);
    await assumeUsers(played.engine, ['gone', 'bo']);
    expect(played.asked).toEqual(['GET /v1/user/bo', 'GET /v1/user/gone']);
    expect(write).toHaveBeenCalledTimes(1);
    expect(played.state.users).toMatchObject({ bo: { firstName: 'bo' }, gone: null });
});

/**
 * One number gives the id, the cursor and the time: counter 7 makes `f7`, `0-7` and 7. So a test
 * can tell from the counter alone which notice is newer.
 */
const item = (counter: number, body: object = { kind: 'text', text: 'News' }) => ({
    id: `f${counter}`,
    body,
    repeatKey: null,
    cursor: `0-${counter}`,
    createdAt: counter,
});

it('pages through the news from the newest held notice on', async () => {
    const counters = Array.from({ length: 150 }, (_, index) => index + 1);
    played.answers['GET /v1/feed'] = ({ path }) => {
        // Cutting two characters off the cursor leaves its counter, so `0-150` gives 150. A
        // request without `after` counts as 0 and gets the oldest notices first.
        const after = Number(new URLSearchParams(path.split('?')[1]).get('after')?.slice(2) ?? 0);
        const newer = counters.filter((counter) => counter > after);
        // A page holds at most 100 notices. For 150 the first reply brings 1 to 100 with `hasMore`
        // true, the second 101 to 150 with `hasMore` false, hence the two requests expected below.
        return { items: newer.slice(0, 100).map((counter) => item(counter)), hasMore: newer.length > 100 };
    };
    await fetchFeed(played.engine);
    expect(played.state.feedItems).toHaveLength(150);
    expect(played.asked).toHaveLength(2);
    // The third request must go on after `0-150`, which shows that the place reached outlasts the
    // call. The store lists the newest notice first, so `f151` is at the top.
    counters.push(151);
    await fetchFeed(played.engine);
    expect(played.asked.at(-1)).toBe('GET /v1/feed?limit=100&after=0-150');
    expect(played.state.feedItems[0]?.id).toBe('f151');
});

it('a notice that was pushed does not end the paging, and a cursor that stands still does', async () => {
    // `hasMore` stays true even with the empty page. After the second page the cursor stands at
    // `0-3`, and the third reply does not move it, which has to end the paging.
    const pages = [[item(1), item(2)], [item(3)], []];
    // Past ten requests the relay refuses, so a loader that pages without end meets an error
    // instead of hanging the test.
    played.answers['GET /v1/feed'] = () =>
        played.asked.length > 10 ? new Response('', { status: 400 }) : { items: pages.shift() ?? [], hasMore: true };
    // Item 2 is held before the first page brings it again. Meeting a known notice must not stop
    // the loader, or item 3 would be missed.
    await played.push({ t: 'new-feed-post', ...item(2) } as never);
    await fetchFeed(played.engine);
    expect(played.state.feedItems.map(({ id }) => id)).toEqual(['f3', 'f2', 'f1']);
    expect(played.asked).toHaveLength(3);
});

it('a notice that is pushed after a lost connection does not hide those that were missed', async () => {
    const items = [item(1)];
    // Reads `items` anew at each request, so the same function also serves the notices that are
    // added later.
    const answer = ({ path }: { path: string }) => {
        const after = Number(new URLSearchParams(path.split('?')[1]).get('after')?.slice(2) ?? 0);
        return { items: items.filter(({ cursor }) => Number(cursor.slice(2)) > after), hasMore: false };
    };
    const { feed } = played.engine.loops;
    played.answers['GET /v1/feed'] = answer;
    await fetchFeed(played.engine);
    items.push(item(2), item(3));
    // The refresh after the reconnection is refused, so items 2 and 3 stay unknown when the push
    // arrives.
    played.answers['GET /v1/feed'] = () => new Response('', { status: 400 });
    handleReconnected(played.engine);
    await feed.awaitQueue();
    played.answers['GET /v1/feed'] = answer;
    await played.push({ t: 'new-feed-post', ...item(3) } as never);
    // Item 3 shows at once, while item 2 is still missing. Had the pushed cursor `0-3` been taken
    // as the place to go on from, the next request would skip item 2 for good.
    expect(played.state.feedItems.map(({ id }) => id)).toEqual(['f3', 'f1']);
    await feed.invalidateAndAwait();
    expect(played.state.feedItems.map(({ id }) => id)).toEqual(['f3', 'f2', 'f1']);
});

it('a friend who leaves while the list is on its way does not return with it', async () => {
    played.state.applyFriends([user('bo')]);
    played.answers['GET /v1/friends'] = async () => {
        // Swaps the answer for later requests, while this reply still names `bo`, who leaves
        // before it arrives. The entry with the unknown status `nemesis` must be dropped without
        // costing the others.
        played.answers['GET /v1/friends'] = () => ({ friends: [user('cy')] });
        const left = { fromUserId: 'bo', toUserId: 'ada', status: 'none', action: 'deleted', timestamp: 1 } as const;
        await played.push({ t: 'relationship-updated', ...left });
        return { friends: [user('bo'), { ...user('odd'), status: 'nemesis' }, user('cy')] };
    };
    await fetchFriends(played.engine);
    expect(Object.keys(played.state.friends)).toEqual(['cy']);
});

it('shows no notice about somebody who cannot be shown, also when it is pushed', async () => {
    played.answers['GET /v1/user/bo'] = () => ({ user: user('bo') });
    // Only `bo` can be looked up. Items 2 and 3 are about `gone`, one listed and one pushed, and
    // neither may reach the store.
    const requests = ['bo', 'gone'].map((uid, index) => item(index + 1, { kind: 'friend_request', uid }));
    played.answers['GET /v1/feed'] = () => ({ items: requests, hasMore: false });
    await fetchFeed(played.engine);
    await played.push({ t: 'new-feed-post', ...item(3, { kind: 'friend_accepted', uid: 'gone' }) } as never);
    await played.push({ t: 'new-feed-post', ...item(4, { kind: 'friend_accepted', uid: 'bo' }) } as never);
    expect(played.state.feedItems.map(({ id, counter }) => [id, counter])).toEqual([
        ['f4', 4],
        ['f1', 1],
    ]);
});

// Each row pairs an answer with the expected status. The first address gains its slash because the
// parsed `href` is used. In the third group the store's address replaces the offered one: for a
// foreign scheme, another subdomain, plain http, a host that only looks like ours before the `@`,
// and a value that does not parse. The `blob:` address does have our origin, so only the check of
// the protocol refuses it. A missing address means no offer, and an answer that is not JSON gives
// null.
it.each<[object, object | null]>([
    [
        { update_required: true, update_url: 'https://store.example' },
        { available: true, updateUrl: 'https://store.example/' },
    ],
    ...['market://details?id=app.ombrix.beta', 'https://ombrix.example/download'].map((url): [object, object] => [
        { update_required: true, update_url: url },
        { available: true, updateUrl: url },
    ]),
    ...[
        'jorvi://terminal?AAAA',
        'https://app.ombrix.example/terminal/connect#key=AAAA',
        'http://ombrix.example/app.apk',
        'https://ombrix.example@evil.example/',
        'blob:https://ombrix.example/1',
        { url: 1 },
    ].map((url): [object, object] => [
        { update_required: true, update_url: url },
        { available: true, updateUrl: build.storeUrl },
    ]),
    [{ update_required: true }, { available: false }],
    [new Response('<html>'), null],
])('asks without the account whether there is a newer app: %j', async (answer, status) => {
    played.answers['POST /v1/version'] = () => answer;
    await fetchNativeUpdate(played.engine);
    expect(played.state.nativeUpdateStatus).toEqual(status);
    expect(played.requests[0]?.headers.has('Authorization')).toBe(false);
});
