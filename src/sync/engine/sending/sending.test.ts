/*
 * Plays the sending of messages from the phone's side against a relay held in memory, and checks
 * what the relay stores, what the transcript shows and what the phone notifies. A test first sets
 * the fates of the coming posts, then sends and moves the fake clock, on which the retries and the
 * background timeout depend. The relay's records outlive a restart within a test, whereas the
 * engine is built anew from the unsent messages that the last one left. The helpers therefore read
 * the current engine at each call and must not keep an old one.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { log } from '@/log';
import { files } from '@/platform/storage/files';
import { retryNow } from '@/utils/async/time';
import type { ApiMessage } from '@/wire/messages';
import { setServerUrl } from '../../relay/serverConfig';
import { sampleKezMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import type { UserTextMessage } from '../../transcript/messageTypes';
import { restartSessions } from '../collections/restoredRelay';
import { showSession } from '../lifecycle/lifecycle';
import { PlayedEngine } from '../testing/playedEngine';
import { takeBackMessage } from './pendingMessages';
import { sendMessage } from './sendMessage';
import { notifyMessageSendFailed } from './sendWatchdog';

/**
 * Also the key under which the relay's answer to posts is registered, so a test can replace that
 * answer while loading the transcript goes on as before.
 */
const POSTS = 'POST /v3/sessions/s1/messages';
const FAILURE = 'Message failed to send in background after 30s. Please retry.';

let played: PlayedEngine;
/** What the relay holds. A known local id is stored once. */
let stored: ApiMessage[];
/** What happens to the next posts, in their order. All later ones succeed. */
let fates: ('refused' | 'answer lost' | 'silence' | Promise<void>)[];
/** The local id of a message that the relay always refuses. */
let tooLong: string | undefined;
/** By how many milliseconds the phone's clock is ahead of the relay's. */
let lead: number;

beforeEach(async () => {
    // The clock is faked before the engine exists, so that nothing the engine starts can run on
    // real time.
    vi.useFakeTimers();
    stored = [];
    fates = [];
    tooLong = undefined;
    lead = 0;
    await start();
});
afterEach(() => {
    played.close();
    vi.useRealTimers();
});

/**
 * Builds a phone and its relay connection with the default answers. Answers that a test has
 * replaced are back to normal after this, but the stored records and the fates stay as they are.
 * The argument is what an earlier engine had kept of its unsent messages.
 */
async function start(unsentMessages?: PlayedEngine['unsentMessages']): Promise<void> {
    played = await PlayedEngine.signedIn({}, unsentMessages);
    played.answers[POSTS] = async ({ body }) => {
        // A fate belongs to one request, however many messages that carries. Once the list is
        // empty, shift gives undefined and the post succeeds.
        const fate = fates.shift();
        if (fate === 'refused') return new Response('', { status: 503 });
        // The promise never settles and nothing is stored, as on a connection that has died
        // without an error.
        if (fate === 'silence') return new Promise(() => {});
        const posted = body.messages as { localId: string; content: string }[];
        // One such message refuses the whole post, so its neighbours are not stored either until
        // they are posted without it.
        if (posted.some(({ localId }) => localId === tooLong)) return new Response('', { status: 413 });
        const messages = posted.map(({ localId, content }) => {
            // A repeated local id gets the record it already has, with its old sequence number.
            // The length of the stored list therefore counts different messages and not attempts.
            const known = stored.find((message) => message.localId === localId);
            if (known) return known;
            const seq = stored.length + 1;
            const message = { id: `m${seq}`, seq, localId, content: { t: 'encrypted' as const, c: content } };
            // The relay stamps by its own clock. With a lead of 90,000, a message sent at 100,000
            // on the phone is created at 10,000 for the relay.
            stored.push({ ...message, createdAt: Date.now() - lead, updatedAt: Date.now() });
            return message;
        });
        // Thrown after the storing, unlike a refusal: the relay has the message, but the phone
        // cannot know.
        if (fate === 'answer lost') throw new TypeError('Network request failed');
        // A promise holds back the answer although the messages are stored by now. For the other
        // fates that get this far there is nothing to wait for.
        await fate;
        return { messages };
    };
    played.answers['GET /v3/sessions/s1/messages'] = ({ path }) => {
        const query = new URLSearchParams(path.split('?')[1]);
        const after = query.get('after_seq');
        // Sequence numbers start at 1 without gaps, so they double as positions. After 3, the
        // slice begins at index 3, which is number 4; before 101, it ends with number 100.
        const wanted =
            after === null ? stored.slice(0, Number(query.get('before_seq')) - 1) : stored.slice(Number(after));
        // Reading backwards takes the hundred nearest to the end, reading forwards the hundred
        // nearest to the start. With 703 records, a request after 3 gets numbers 4 to 103 and is
        // told that there are more.
        return { messages: after === null ? wanted.slice(-100) : wanted.slice(0, 100), hasMore: wanted.length > 100 };
    };
    played.answers['POST /v1/sessions/s1/attachments/request-upload'] = () => ({
        uploadUrl: 'https://files.example/1',
        ref: 'r1',
    });
    // Answers the upload to the address given out above, whose path is /1.
    played.answers['PUT /1'] = () => ({});
    await played.hold(sampleSession());
}

const send = (text: string) => sendMessage(played.engine, 's1', text);
/**
 * Moves the fake clock and lets promises settle on the way. With 0 it runs just what is due now,
 * such as the first attempt of a send loop.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
/**
 * Chosen by method alone, so requests for an upload address count as well when a message has
 * pictures.
 */
const posts = () => played.requests.filter(({ method }) => method === 'POST');
/**
 * Gives the number of messages in each post, not their ids: [1, 2, 2] means one message in the
 * first post and two in each of the next. It needs posts that carry messages, so use it in tests
 * without pictures.
 */
const sentIds = () => posts().map(({ body }) => body.messages.map((message: ApiMessage) => message.localId).length);
/**
 * The store lists the newest message first. It is copied before being turned round, because
 * reverse would change the store's own list.
 */
const shown = () => [...(played.state.sessionMessages.s1?.messages ?? [])].reverse();
const userTexts = () => shown().filter((message): message is UserTextMessage => message.kind === 'user-text');
const notified = () => [...played.notifications.values()].map(({ title }) => title);

const PICTURE = {
    id: 'p',
    uri: 'file:///cache/cat',
    name: 'cat.png',
    size: 1,
    width: 1,
    height: 1,
    mimeType: 'image/png',
};
async function sendPicture(text: string): Promise<void> {
    // The file has to exist before the sending starts, because its upload is part of sendMessage.
    await files.write(PICTURE.uri, Uint8Array.of(1));
    await sendMessage(played.engine, 's1', text, { attachments: [PICTURE] });
}

/** Adds messages from elsewhere to the transcript. */
async function work(count: number): Promise<void> {
    const record = { role: 'user', content: { type: 'text', text: 'More' } };
    // Each record takes the next free number, which keeps numbers and positions in step for the
    // paging above. The records are put at the relay alone, and the phone learns of them when it
    // loads the transcript.
    for (let index = 0; index < count; index++)
        stored.push(await played.stored(stored.length + 1, record, { createdAt: Date.now() - lead }));
}

async function look(): Promise<void> {
    // The session has to be the viewed one before it is shown, since a loaded transcript that
    // nobody looks at does not count as read. The five seconds leave time to fetch several pages.
    played.state.setCurrentViewingSession('s1');
    showSession(played.engine, 's1');
    await pass(5_000);
}

/** The system ends the app, and the user opens it again on a working network. */
async function restart(): Promise<void> {
    // Lets what is already due finish before the engine closes. The unsent messages are then read
    // from the old engine, as the argument is evaluated before start replaces it.
    await pass(0);
    played.close();
    fates = [];
    await start(played.unsentMessages);
}

it('posts again what the relay has not answered for, and all else once', async () => {
    fates = ['answer lost', 'refused'];
    expect(await send('First')).toBe(true);
    await pass(0);
    expect(userTexts()).toMatchObject([{ text: 'First' }]);
    await send('Second');
    await pass(10_000);

    // The first post stores "First" but loses its answer, the second is refused with both messages
    // in it, and the third stores "Second" and finds "First" known.
    expect(sentIds()).toEqual([1, 2, 2]);
    // The repeated message is the same down to its encrypted content, so it was sealed once and
    // kept, not sealed again for each attempt.
    expect(posts()[0]!.body.messages[0]).toEqual(posts()[2]!.body.messages[0]);
    expect(stored).toHaveLength(2);
    expect(userTexts().map(({ text }) => text)).toEqual(['First', 'Second']);
    expect(played.engine.outboxes.get('s1')).toMatchObject({ entries: [], request: null });
});

it('lets a message show as late from its first second in the outbox on, until it has left', async () => {
    const late = () => userTexts().map(({ localId }) => played.state.lateMessages.has(localId!));
    // The refusal keeps "First" in the outbox past its first second. The silence then holds both
    // messages until that request is given up and repeated.
    fates = ['refused', 'silence'];
    await send('First');
    await pass(900);
    expect(late()).toEqual([false]);
    await pass(100);
    await send('Second');
    // "First" is 1,000 milliseconds old here and "Second" is new, which shows that each message
    // has its own second and not one shared by the outbox.
    expect(late()).toEqual([true, false]);
    await pass(1_000);
    expect(late()).toEqual([true, true]);
    await pass(20_000);
    expect([stored.length, late()]).toEqual([2, [false, false]]);
});

it('places what was sent among the answers by the clock of the relay', async () => {
    const record = { role: 'user', content: { type: 'text', text: 'From the desk' } };
    lead = 90_000;
    await send('From a phone that is ahead');
    await pass(0);
    // For the relay, the phone's message was created 90 seconds before the phone's present time
    // and this one 80 seconds before it, so this one is later. By the phone's clock the order
    // would be reversed.
    stored.push(await played.stored(2, record, { createdAt: Date.now() - 80_000 }));
    await look();
    expect(userTexts().map(({ text }) => text)).toEqual(['From a phone that is ahead', 'From the desk']);
});

it('sends what was written during a post with the next one', async () => {
    let answer = () => {};
    // The promise's callback runs at once, so the variable holds the real resolver before the
    // first post is made.
    fates = [new Promise((resolve) => (answer = resolve))];
    await send('First');
    await pass(0);
    await send('Second');
    answer();
    await pass(0);
    // The second post carries "Second" alone: what was in the running request is not posted again
    // once that has been answered.
    expect(sentIds()).toEqual([1, 1]);
    expect(stored).toHaveLength(2);
});

it('asks again over another connection when one has died, before anybody gives up', async () => {
    fates = ['silence'];
    await send('From the tunnel');
    played.setAppState('background');
    await pass(20_000);
    expect(stored).toHaveLength(1);
    // Forty seconds have now passed in the background, ten more than the watchdog allows. No
    // notification may be left, neither the scheduled warning nor a failure.
    await pass(20_000);
    expect(notified()).toEqual([]);
});

it('goes to the relay of its session, whichever the user has chosen for the next sign-in', async () => {
    const fetched = vi.spyOn(globalThis, 'fetch');
    const { server } = played.engine.account!;
    setServerUrl('https://other.example');
    await send('Here');
    await pass(0);
    // Reset before the check, so that a failing expectation does not leave the setting to the next
    // tests. The spy keeps its recorded calls.
    setServerUrl(null);
    expect(fetched.mock.calls.map(([url]) => String(url).startsWith(`${server}/`))).toEqual([true, true]);
});

it('sends what the device has no room to keep', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    // The message is in the outbox before it is handed over for keeping. An error that escaped
    // from the save would end sendMessage before it wakes the send loop, and nothing would leave.
    vi.spyOn(played.engine.unsentStore, 'save').mockImplementation(() => {
        throw new DOMException('The quota has been exceeded', 'QuotaExceededError');
    });
    await send('A whole log');
    await pass(0);
    expect(stored).toHaveLength(1);
});

it('shows a message at once, however long its session takes to load', async () => {
    played.answers['GET /v3/sessions/s1/messages'] = () => new Promise(() => {});
    played.engine.streams.of('s1').loop.invalidate();
    await pass(0);
    await send('Here');
    // No time passes between sending and this check, and the relay never answers the load, so what
    // shows can come from the phone alone.
    expect(userTexts()).toMatchObject([{ text: 'Here' }]);
});

describe('what the relay will never take', () => {
    it('shows as not sent, and lets the others through', async () => {
        // Keeps "First" in the outbox, so that the next message is the second entry when its id is
        // read below.
        fates = ['refused'];
        await send('First');
        await send('Far too long');
        tooLong = played.engine.outboxes.get('s1')!.entries[1]!.localId;
        await send('Last');
        await pass(10_000);
        // One message has got through by now, while the long one still shows no error: a refusal
        // is repeated for a while before it counts as final. The thirty seconds that follow settle
        // it and let "Last" through.
        expect(stored).toHaveLength(1);
        expect(userTexts().filter(({ sendError }) => sendError)).toEqual([]);
        await pass(30_000);
        expect(stored).toHaveLength(2);
        expect(userTexts().filter(({ sendError }) => sendError)).toMatchObject([
            { text: 'Far too long', sendError: 'The message is too long for the server.' },
        ]);
        // The message stays stored, so that its text is not lost with the app's end.
        expect(played.unsentMessages).toMatchObject([{ localId: tooLong }]);
    });

    it('is not sent without its picture', async () => {
        fates = ['refused'];
        await sendPicture('What is this?');
        // Files are queued ahead of their text, so the first entry is the picture. Its refusal has
        // to take the text along, and the relay ends up with "Last" alone.
        tooLong = played.engine.outboxes.get('s1')!.entries[0]!.localId;
        await send('Last');
        await pass(60_000);
        expect(stored).toHaveLength(1);
        expect(userTexts().filter(({ sendError }) => sendError)).toMatchObject([{ text: 'What is this?' }]);
    });

    it.each([
        [
            'another was given up an hour before',
            async (refuse: (status: number) => void) => {
                // "Early" is given up during this hour. The new message then meets its first 404
                // and must get the full patience, not what the old one left of it, so "Here" is
                // the one message stored.
                await pass(3_600_000);
                refuse(404);
                await send('Here');
            },
        ],
        [
            'it met another on the other side of an outage',
            async (refuse: (status: number) => void) => {
                // The 404s lie an hour apart with other failures between them. Counted as one
                // stretch they would end the message, but it has to survive and be stored.
                await pass(0);
                refuse(503);
                await pass(3_600_000);
                refuse(404);
                retryNow();
            },
        ],
    ])('is not a message that meets one passing 404, when %s', async (_, meanwhile) => {
        // Kept so that it can be put back later. Until then the replacement answers each post by
        // itself, and the fates are not used up.
        const { [POSTS]: answer } = played.answers;
        const refuse = (status: number) => {
            played.answers[POSTS] = () => new Response('', { status });
        };
        refuse(404);
        await send('Early');
        await meanwhile(refuse);
        await pass(0);
        played.answers[POSTS] = answer!;
        await pass(60_000);
        expect(stored).toHaveLength(1);
    });

    it('is told to somebody who has left the app', async () => {
        played.answers[POSTS] = () => new Response('', { status: 404 });
        await send('Anybody there?');
        await pass(5_000);
        played.setAppState('background');
        await pass(60_000);
        expect(notified()).toEqual(['Message failed']);
        // The reason differs from that of the timeout, so the relay's refusal ended the message
        // and not the thirty seconds in the background.
        expect(userTexts()).toMatchObject([{ sendError: 'The server does not know this session any more.' }]);
    });

    // A 404 becomes final if it lasts, so this row stays short. A 401 is about the account and not
    // the message, and even two minutes of it must not cost the message.
    it.each([
        ['the relay was only being set up', 404, 10_000],
        ['it was the sign-in that the relay refused, however long', 401, 120_000],
    ])('is sent after all when %s', async (_, status, duration) => {
        const { [POSTS]: answer } = played.answers;
        played.answers[POSTS] = () => new Response('', { status });
        await send('Early');
        await pass(duration);
        played.answers[POSTS] = answer!;
        await pass(30_000);
        expect(stored).toHaveLength(1);
        expect(userTexts()[0]).not.toHaveProperty('sendError');
    });
});

it.each([
    ['refused' as const, { text: 'Last words', sendError: expect.stringContaining('The app was closed') }],
    ['answer lost' as const, { text: 'Last words' }],
])('finds what was written again after the app has ended: %s', async (fate, message) => {
    fates = Array(20).fill(fate);
    await send('Last words');
    await pass(0);
    played.close();
    // What is kept on the device holds the encrypted content, never the readable text.
    expect(JSON.stringify(played.unsentMessages)).not.toContain('Last words');

    fates = [];
    await start(played.unsentMessages);
    played.engine.streams.of('s1').loop.invalidate();
    await pass(0);
    expect(userTexts()).toEqual([expect.objectContaining(message)]);
    // The comparison above allows additional properties, so an error on a message that did arrive
    // would go unnoticed without this check.
    expect('sendError' in userTexts()[0]!).toBe(fate === 'refused');
    await send('Next');
    await pass(0);
    // After a refusal the relay has just "Next", and "Last words" stays among the unsent. After a
    // lost answer the relay has both, and nothing is left to keep.
    expect(stored).toHaveLength(fate === 'refused' ? 1 : 2);
    expect(played.unsentMessages).toHaveLength(fate === 'refused' ? 1 : 0);
});

it('a message from before the end of the app shows, even if the next one is quicker', async () => {
    fates = Array(20).fill('refused');
    await send('Last words');
    played.close();
    fates = [];
    await start(played.unsentMessages);
    // Sent before the transcript has been loaded again, so the new message is in place when the
    // old one is brought back.
    await send('Next');
    await pass(0);
    expect(userTexts()).toMatchObject([{ text: 'Next' }, { text: 'Last words', sendError: expect.any(String) }]);
});

describe('after a restart', () => {
    beforeEach(() => {
        // Runs after the outer setup, which empties the list. A restart empties it again, so the
        // refusals last until the app's first end.
        fates = Array(20).fill('refused');
    });

    it('a message that was given up keeps its reason and its place until its writer takes it back', async () => {
        await send('Lost');
        played.setAppState('background');
        await pass(30_000);
        // The transcript is loaded but not shown, so the user has not been told yet.
        await restart();
        played.engine.streams.of('s1').loop.invalidate();
        await restart();
        await look();
        expect(userTexts()).toMatchObject([{ text: 'Lost', sendError: FAILURE }]);
        await send('Since then');
        await restart();
        await look();
        expect(userTexts()).toMatchObject([{ text: 'Lost', sendError: FAILURE }, { text: 'Since then' }]);
        const { localId } = userTexts()[0]!;
        expect(takeBackMessage(played.engine, localId!)).toMatchObject([{ text: 'Lost' }]);
        // Taking back works once. The second call finds nothing, and the one text left is "Since
        // then".
        expect([takeBackMessage(played.engine, localId!), userTexts().length]).toEqual([[], 1]);
        await restart();
        await look();
        expect(userTexts()).toMatchObject([{ text: 'Since then' }]);
    });

    it('a picture without words shows as that picture', async () => {
        await sendPicture('');
        await restart();
        await look();
        expect(shown()).toContainEqual(expect.objectContaining({ tool: expect.objectContaining({ name: 'file' }) }));
        expect(userTexts()).toMatchObject([{ sendError: expect.any(String) }]);
        expect(takeBackMessage(played.engine, userTexts()[0]!.localId!)).toHaveLength(2);
        expect(shown()).toEqual([]);
    });

    it.each([
        ['answer lost' as const, []],
        ['refused' as const, ['Long ago']],
    ])('a message that 700 records have followed is looked for at the relay: %s', async (fate, unsent) => {
        // The phone has seen number 3 when it sends. If the answer is lost, the message is number
        // 4 and 700 others follow, so the newest hundred do not contain it. The search has to
        // start right after 3, where the first page already has it.
        await work(3);
        await look();
        fates = Array(20).fill(fate);
        await send('Long ago');
        await restart();
        await work(700);
        await look();
        expect(userTexts().flatMap(({ text, sendError }) => (sendError ? text : []))).toEqual(unsent);
        expect(played.asked).toContain('GET /v3/sessions/s1/messages?after_seq=3&limit=100');
        expect(played.unsentMessages).toHaveLength(unsent.length);
    });

    it('one that its writer was told of before the relay could be asked is looked for all the same', async () => {
        await work(3);
        await look();
        fates = Array(20).fill('answer lost');
        await send('Here');
        played.setAppState('background');
        // Moves the clock without running a timer, as for a frozen app. The message is then
        // overdue at the return and fails there, while the 503 keeps the phone from asking the
        // relay first.
        vi.setSystemTime(Date.now() + 60_000);
        played.answers['GET /v3/sessions/s1/messages'] = () => new Response('', { status: 503 });
        played.setAppState('active');
        await pass(0);
        expect(userTexts().at(-1)).toMatchObject({ text: 'Here', sendError: FAILURE });
        // The new engine comes with the default answers, so the relay can be asked from here on.
        await restart();
        await work(700);
        await look();
        expect([userTexts().filter(({ sendError }) => sendError), played.unsentMessages]).toEqual([[], []]);
    });
});

it('in a session that a restored relay counts anew, an unsent message is looked for from the beginning', async () => {
    await work(3);
    await look();
    fates = Array(20).fill('answer lost');
    await send('Long ago');
    await restart();
    await work(700);
    // The remembered position 3 belongs to the old count and could skip the message in the new
    // one. The search must therefore begin at 0.
    restartSessions(played.engine, ['s1']);
    await played.hold(sampleSession());
    await look();
    expect(played.asked).toContain('GET /v3/sessions/s1/messages?after_seq=0&limit=100');
    expect(played.asked).not.toContain('GET /v3/sessions/s1/messages?after_seq=3&limit=100');
});

describe('a message that was not sent and is sent again from its composer', () => {
    /** Returns the texts that the relay holds in the end, which are those that the agent gets. */
    const heard = async () => {
        const keys = played.encryption.getSessionEncryption('s1')!;
        const records = stored.map(({ content }) => keys.decryptRaw((content as { c: string }).c));
        return (await Promise.all(records)).map((record) => (record as { content: { text: string } }).content.text);
    };
    const failures = () => userTexts().filter(({ sendError }) => sendError);
    async function fail(text: string, fate: 'answer lost' | 'refused'): Promise<void> {
        fates = Array(20).fill(fate);
        await send(text);
        played.setAppState('background');
        await pass(30_000);
        // Emptied before the app comes back, so that the next sending meets a working relay.
        fates = [];
        played.setAppState('active');
    }
    /** Does what the "Retry" button does. */
    function retry(): void {
        // The id and the text are read before the message is taken back, because it leaves the
        // transcript then.
        const [{ localId, text }] = failures() as [UserTextMessage];
        takeBackMessage(played.engine, localId!);
        played.state.updateSessionDraft('s1', text);
    }
    const anew = async () => {
        // Read before the restart, since the new engine starts with a state of its own. Putting
        // the draft back stands for the composer that the user finds again.
        const { draft } = played.state.sessions.s1!;
        await restart();
        played.state.updateSessionDraft('s1', draft!);
    };
    const plan = () => played.state.updateSessionAgentModes('s1', { permissionMode: 'plan' });

    // The last column is what the relay holds after two more sendings. With the answer lost, the
    // first "Go" is already there: the same text in the same mode reuses its id and adds nothing,
    // so the second sending makes two. Other words or another mode make a new message at once,
    // hence three.
    it.each<['answer lost' | 'refused', string, () => unknown, string, string[]]>([
        ['answer lost', 'as it was', () => {}, 'Go', ['Go', 'Go']],
        ['refused', 'as it was', () => {}, 'Go', ['Go', 'Go']],
        ['answer lost', 'as it was, after a new start', () => anew(), 'Go', ['Go', 'Go']],
        ['answer lost', 'with other words', () => {}, 'Go on', ['Go', 'Go on', 'Go on']],
        ['answer lost', 'in another mode', plan, 'Go', ['Go', 'Go', 'Go']],
    ])('%s: reaches the agent once if it goes out %s, and anew the next time', async (fate, _, change, text, texts) => {
        played.answers['GET /v3/sessions/s1/messages'] = () => new Response('', { status: 503 });
        await fail('Go', fate);
        retry();
        expect(shown()).toEqual([]);
        await change();
        // Set a second time because a restart in between brings back the default answers. The
        // phone must not learn from the relay that the message arrived, or the old id would not be
        // put to the test.
        played.answers['GET /v3/sessions/s1/messages'] = () => new Response('', { status: 503 });
        await send(text);
        expect(userTexts()).toMatchObject([{ text }]);
        await pass(0);
        expect(failures()).toEqual([]);
        await send(text);
        await pass(0);
        expect(await heard()).toEqual(texts);
    });

    it.each<[string, () => unknown, string[][]]>([
        ['where it was not changed', () => {}, [['s1', 'Go']]],
        ['on a phone where 700 records have followed since', () => restart().then(() => work(700)), [['s1', 'Go']]],
        ['but not in another mode', plan, []],
    ])('leaves the composer when it turns out to have arrived, %s', async (_, change, takenOut) => {
        await fail('Go', 'answer lost');
        retry();
        await change();
        await look();
        expect(userTexts().filter(({ sendError }) => sendError)).toEqual([]);
        // In another mode the draft stays, because sending it would ask for something else than
        // what arrived.
        expect(played.operations.takeOutOfDraft.mock.calls).toEqual(takenOut);
        // The same text, written from now on, is a new message.
        const before = stored.length;
        await send('Go');
        await pass(0);
        // The old id is used up once the message is known to have arrived. Were it used again, the
        // relay would take the new message for the old one and the count would not grow.
        expect(stored.length).toBe(before + 1);
    });
});

describe('in the background', () => {
    /** Sends a message while the relay refuses everything. */
    async function sendInVain(text = 'Lost'): Promise<void> {
        fates = Array(20).fill('refused');
        await send(text);
        await pass(0);
    }

    it.each([-300_000, 300_000])(
        'shows what was not sent, and why, between what came before and after, on a phone whose clock is off by %i',
        async (off) => {
            lead = off;
            await send('Sent');
            await pass(0);
            await sendInVain();
            played.setAppState('background');
            await pass(30_000);
            // The line with the reason follows the message it speaks of, and both come after what
            // the relay confirmed, although the two clocks differ by five minutes.
            expect(shown()).toMatchObject([{ text: 'Sent' }, { text: 'Lost' }, { kind: 'agent-event' }]);
            played.setAppState('active');
            await look();
            await work(1);
            await look();
            expect(userTexts()).toMatchObject([{ text: 'Sent' }, { text: 'Lost' }, { text: 'More' }]);

            fates = Array(20).fill('refused');
            await send('Left by the end of the app');
            await restart();
            await look();
            await work(1);
            await look();
            // The left message stays between the two records from elsewhere: behind the one that
            // was there when it was written, and before the one that came after the restart.
            const after = [{ text: 'More' }, { text: 'Left by the end of the app' }, { text: 'More' }];
            expect(userTexts()).toMatchObject([{ text: 'Sent' }, { text: 'Lost' }, ...after]);
        },
    );

    it('shows what was not sent, and why, above later messages also where the transcript was not loaded', async () => {
        lead = 300_000;
        await work(1);
        // The session carries the relay's time of its one record, five minutes behind the phone,
        // while the transcript itself cannot be loaded.
        await played.hold(sampleSession({ updatedAt: stored[0]!.createdAt }));
        const pages = played.answers['GET /v3/sessions/s1/messages']!;
        played.answers['GET /v3/sessions/s1/messages'] = () => new Response('', { status: 503 });
        await sendInVain();
        played.setAppState('background');
        await pass(30_000);
        played.answers['GET /v3/sessions/s1/messages'] = pages;
        played.setAppState('active');
        await look();
        await work(1);
        await look();
        const told = [{ kind: 'agent-event' }, { text: 'Lost' }];
        expect(shown()).toMatchObject([{ text: 'More' }, ...told, { text: 'More' }]);
    });

    it('gives up after 30 seconds and shows what was not sent', async () => {
        await sendInVain();
        played.setAppState('background');
        await pass(29_000);
        // The warning is scheduled as soon as the app leaves the screen, so it is listed here a
        // second before it would show. One second later it is withdrawn and the failure takes its
        // place.
        expect(notified()).toEqual(['Message not sent']);
        expect(played.notifications.values().next().value).toMatchObject({ afterSeconds: 30 });
        await pass(1_000);

        expect(notified()).toEqual(['Message failed']);
        expect(shown()).toMatchObject([
            { text: 'Lost', sendError: FAILURE },
            { kind: 'agent-event', event: { type: 'message', message: FAILURE } },
        ]);
        const before = posts().length;
        await pass(120_000);
        // A message that was given up is out of the outbox, and no attempt goes on behind the
        // user's back.
        expect(posts()).toHaveLength(before);

        fates = [];
        await send('Next');
        await pass(0);
        expect(stored).toHaveLength(1);
    });

    it.each([
        ['on return', async () => played.setAppState('active')],
        ['after the next start', restart],
    ])(
        'tells at the end of the transcript, %s, what was given up, once it is before its writer',
        async (_, comeBack) => {
            await work(1);
            await look();
            fates = Array(20).fill('refused');
            await sendPicture('Who is this?');
            await send('Lost');
            played.setAppState('background');
            await pass(31_000);
            await work(3);
            await comeBack();
            played.state.setCurrentViewingSession('s1');
            // The session is the viewed one but something covers it, so its writer has not seen
            // the failures yet. They must wait and not be placed in the transcript.
            played.state.coverViewedSession('s1');
            showSession(played.engine, 's1');
            await pass(5_000);
            // Two entries for three things shown later, because a picture is kept together with
            // the text it belongs to.
            expect(played.unsentMessages).toHaveLength(2);
            expect(userTexts().at(-1)).toMatchObject({ text: 'More' });

            await look();
            const told = [
                { kind: 'tool-call', tool: { name: 'file' } },
                { text: 'Who is this?', sendError: FAILURE },
                { text: 'Lost', sendError: FAILURE },
            ];
            expect(shown().slice(-3)).toMatchObject(told);
            await work(1);
            // Once told, the failures keep their place: later messages go below them, also after a
            // restart.
            await look();
            expect(shown().slice(-4)).toMatchObject([...told, { text: 'More' }]);
            await restart();
            await look();
            expect(shown().slice(-4)).toMatchObject([...told, { text: 'More' }]);
        },
    );

    it('does not hold later messages back behind one that was given up', async () => {
        const capabilities = { messageReceipts: true, attachments: { enabled: false } } as never;
        played.state.applySessions([sampleSession({ metadata: sampleKezMetadata({ capabilities }) })]);
        await sendInVain();
        expect(userTexts()).toMatchObject([{ pending: true }]);
        played.setAppState('background');
        await pass(30_000);
        expect(userTexts()).toMatchObject([{ sendError: FAILURE }]);
        expect(userTexts()[0]).not.toHaveProperty('pending');

        await send('Next');
        // The post is recorded even though the relay refuses it, so the message can be read from
        // the request.
        const next = posts().at(-1)!.body.messages.at(-1);
        const record = await played.encryption.getSessionEncryption('s1')!.decryptRaw(next.content);
        // A failed message is no longer waiting. If it still counted, the new one would be marked
        // as queued behind it.
        expect(record).toMatchObject({ content: { text: 'Next' }, meta: { queuedWhileBusy: false } });
    });

    it('shows a message as sent after all when only the answers were lost', async () => {
        fates = Array(20).fill('answer lost');
        await send('Here');
        played.setAppState('background');
        await pass(30_000);
        expect(userTexts()).toMatchObject([{ sendError: FAILURE }]);
        played.setAppState('active');
        played.engine.streams.of('s1').loop.invalidate();
        await pass(0);
        expect(userTexts()).toHaveLength(1);
        expect(userTexts()[0]).not.toHaveProperty('sendError');
        // The line that asks to send it again has gone, too.
        expect(shown()).toHaveLength(1);
    });

    it('finds one that arrived after all, however much followed it before its session was first loaded', async () => {
        fates = Array(20).fill('answer lost');
        await send('Here');
        played.setAppState('background');
        await pass(30_000);
        await work(700);
        played.setAppState('active');
        await look();
        expect(userTexts().filter(({ sendError }) => sendError)).toEqual([]);
    });

    it.each<[string, 'answer lost'[]]>([
        ['', []],
        [', with its answers lost', Array(20).fill('answer lost')],
    ])('shows above what followed it a message that was sent before the transcript was loaded%s', async (_, lost) => {
        const pages = played.answers['GET /v3/sessions/s1/messages']!;
        played.answers['GET /v3/sessions/s1/messages'] = () => new Response('', { status: 503 });
        fates = lost;
        await sendPicture('Who is this?');
        await pass(1_000);
        played.setAppState('background');
        await pass(30_000);
        await work(700);
        played.answers['GET /v3/sessions/s1/messages'] = pages;
        played.setAppState('active');
        await look();
        const sent = [{ tool: { name: 'file' } }, { text: 'Who is this?' }, { text: 'More' }];
        // The relay numbers the picture 1, the text 2 and the rest 3 to 702. The phone has to show
        // that order, although the newest page holds just the last hundred.
        expect(shown().slice(0, 3)).toMatchObject(sent);
    });

    it('does not give up what has come back from the relay, whose answers were lost', async () => {
        fates = Array(20).fill('answer lost');
        await send('Here');
        played.setAppState('background');
        await pass(0);
        // The reload brings the message back from the relay, which proves its arrival without any
        // answer to the posts. It then leaves the unsent ones before the thirty seconds are over.
        played.engine.streams.of('s1').loop.invalidate();
        await pass(60_000);
        expect(userTexts()[0]).not.toHaveProperty('sendError');
        expect(notified()).toEqual([]);
        expect(played.unsentMessages).toEqual([]);
    });

    it.each([
        ['early', 20_000, [], {}],
        ['late, from a frozen app', 45_000, ['Message failed'], { sendError: FAILURE }],
    ])('a return that is %s', async (_, away, notifications, message) => {
        await sendInVain();
        played.setAppState('background');
        await pass(0);
        // The timer does not run in this jump, so the return itself has to judge by the time that
        // has passed: 20 seconds are below the limit of 30 and 45 are above it.
        vi.setSystemTime(Date.now() + away);
        played.setAppState('active');
        await pass(0);
        expect(notified()).toEqual(notifications);
        expect('sendError' in userTexts()[0]!).toBe('sendError' in message);
        // After an early return the relay still refuses, but the watchdog is disarmed, so a
        // further minute on the screen brings no notification.
        await pass(60_000);
        expect(notified()).toEqual(notifications);
    });

    it('the notice of a failure goes with the last failed message, and at the latest when somebody looks', async () => {
        fates = Array(50).fill('refused');
        await send('One');
        await send('Two');
        played.setAppState('background');
        await pass(30_000);
        played.setAppState('active');
        const left = userTexts().map(({ localId }) => {
            takeBackMessage(played.engine, localId!);
            return notified();
        });
        // While "Two" is still failed the notice stays, and it goes when that is taken back as
        // well.
        expect(left).toEqual([['Message failed'], []]);

        // As of a picture that was not uploaded, which leaves no message behind.
        played.setAppState('background');
        await notifyMessageSendFailed(played.engine);
        expect(notified()).toEqual(['Message failed']);
        played.setAppState('active');
        expect(notified()).toEqual([]);
    });

    it('goes on where the phone refuses its notifications, and the log says so', async () => {
        const refuse = () => Promise.reject(new Error('refused'));
        Object.assign(played.engine.notifications, { schedule: refuse, cancel: refuse });
        await sendInVain();
        played.setAppState('background');
        await pass(30_000);
        expect(userTexts()[0]).toMatchObject({ sendError: FAILURE });
        const logged = log.getLogs().filter((line) => line.includes('refused'));
        // The order follows the watchdog: it schedules the warning on leaving the screen,
        // withdraws it after thirty seconds and then reports the failure. A refusal at one step
        // must not stop the next. The replacement cuts off what the log puts in front.
        expect(logged.map((line) => line.replace(/^.*?Failed/, 'Failed'))).toEqual([
            'Failed to schedule background send timeout notification: Error: refused',
            'Failed to cancel background send timeout notification: Error: refused',
            'Failed to schedule message failure notification: Error: refused',
        ]);
    });

    it('takes its warning back once nothing is unsent, however late the phone has scheduled it', async () => {
        // Taken before the spy replaces it, because the delayed version has to call the real one.
        const { schedule } = played.engine.notifications;
        let isScheduled = () => {};
        vi.spyOn(played.engine.notifications, 'schedule').mockImplementation(async (notification) => {
            await new Promise<void>((resolve) => (isScheduled = resolve));
            return schedule(notification);
        });
        fates = ['refused'];
        await send('Slow');
        await pass(0);
        played.setAppState('background');
        await pass(5_000);
        expect(stored).toHaveLength(1);
        // The message has left while the warning was still being scheduled. The watchdog has to
        // wait for the scheduling before it cancels, or the warning would be put up after its own
        // withdrawal and stay.
        isScheduled();
        await pass(60_000);
        expect(notified()).toEqual([]);
        expect(userTexts()[0]).not.toHaveProperty('sendError');
    });
});
