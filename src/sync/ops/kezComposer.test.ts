/*
 * Checks how text and modes chosen in the composer are held in the store and written as a draft
 * into the session's metadata. `play` gives the store and a played relay the same record to start
 * from. Writes that get through are listed in `relay.writes`, and `relay.value` is the record as
 * it stands there. The store falls behind that record until `hear` brings the update, and several
 * tests use this gap to cause conflicts. The last tests compose drafts directly from a session.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Encryption } from '@/encryption/encryption';
import type { Metadata } from '@/wire/metadata';
import type { Session } from '../records';
import { apiSocket } from '../relay/socket/apiSocket';
import { storage } from '../storage/storage';
import { sampleKezMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { sessionSetAgentModes } from './agentModes';
import { kezComposerClear, kezComposerFlushPending, kezComposerSetMode, kezComposerSetText } from './kezComposer';
import { composeKezDraft } from './kezDraft';
import { holdSessions, PlayedMetadata, playAccount } from './testing/playedRelay';

/**
 * A fixed start of the clock, so that stamps and delays can be compared exactly.
 */
const NOW = 1_000_000;
const model = (id: string, rest: object) => ({ code: id, value: id, id, providerId: 'acme', ...rest });
/**
 * The two models share only the effort `low`, and only `large` has a service tier. Moving from
 * `large` with `high` and `fast` to `small` must therefore change both.
 */
const models = [
    model('large', { thinkingLevels: ['low', 'high'], defaultThinkingLevel: 'low', serviceTiers: ['fast'] }),
    model('small', { thinkingLevels: ['low', 'medium'], defaultThinkingLevel: 'medium' }),
];

let encryption: Encryption;
let relay: PlayedMetadata;

/**
 * `metadata` goes into the store and the relay, while `fields` are set on the store's session
 * alone. A test that needs another start calls this again, which also replaces `relay`.
 */
function play(metadata: Partial<Metadata> = {}, fields: Partial<Session> = {}) {
    const full = sampleKezMetadata({ models, ...metadata });
    holdSessions(sampleSession({ metadata: full, ...fields }));
    relay = new PlayedMetadata(encryption, full);
    // The store outlives a test, so messages of an earlier one are removed before the session
    // counts as loaded.
    storage.setState({ sessionMessages: {} });
    storage.getState().applyMessagesLoaded('s1');
}

/** Plays the relay's update of the session's record. */
function hear(): void {
    // Metadata and version are taken over together, as a write is judged by the version that the
    // store holds.
    const metadata = encryption.getSessionEncryption('s1')!.readMetadata(relay.version, relay.value);
    storage.getState().applySessions([{ ...held(), metadata, metadataVersion: relay.version }]);
}

const held = () => storage.getState().sessions.s1!;
/**
 * Null stands for a record without a draft, so a cleared composer can be told from an emptied one,
 * which gives an empty string.
 */
const texts = () => relay.writes.map(({ draft }) => draft?.text ?? null);

beforeEach(async () => {
    encryption = await playAccount();
    vi.useFakeTimers({ now: NOW });
    vi.spyOn(console, 'error').mockReturnValue();
    storage.setState({ socketStatus: 'connected' });
    // Needs the encryption from above, so it cannot come earlier.
    play();
});
afterEach(async () => {
    // Lets waiting writes run out while the clock is still fake, so that none reaches into the
    // next test.
    await vi.runAllTimersAsync();
    vi.useRealTimers();
    vi.restoreAllMocks();
});

describe('text', () => {
    it('holds here at once, and is written when the typing pauses', async () => {
        // The texts come 200 ms apart and a pause counts from 250 ms, so each one puts off the
        // write. After the loop 200 ms have passed since the last, and the 50 below complete the
        // pause.
        for (const text of ['H', 'Hi', 'Hi!']) {
            kezComposerSetText('s1', text);
            await vi.advanceTimersByTimeAsync(200);
        }
        expect([held().draft, texts()]).toEqual(['Hi!', []]);
        await vi.advanceTimersByTimeAsync(50);
        expect(texts()).toEqual(['Hi!']);
        // The same text again is no change and causes no second write.
        kezComposerSetText('s1', 'Hi!');
        await vi.runAllTimersAsync();
        expect(texts()).toEqual(['Hi!']);
    });

    it('is written at once when it is emptied or cleared', async () => {
        play({}, { draft: 'Hi' });
        kezComposerSetText('s1', '');
        // No time passes here, so the write cannot have waited for a pause in typing.
        await vi.advanceTimersByTimeAsync(0);
        kezComposerClear('s1');
        // Clearing twice makes one write.
        kezComposerClear('s1');
        await vi.advanceTimersByTimeAsync(0);
        expect(texts()).toEqual(['', null]);
    });

    it('leaves its modes when it is sent, until the harness has them', async () => {
        const lastMode = {
            providerId: 'acme',
            modelId: 'large',
            effort: 'low',
            serviceTier: null,
            permissionMode: 'full',
        };
        play({ lastMode });
        // The chosen mode differs from that of the last message. After sending, the draft must
        // stay with an empty text, as the record would otherwise show `full` again until the
        // harness has caught up.
        kezComposerSetMode('s1', { permissionMode: 'read-only' });
        kezComposerSetText('s1', 'Look');
        kezComposerClear('s1');
        await vi.runAllTimersAsync();
        const taken = { ...lastMode, permissionMode: 'read-only' };
        expect(relay.value.draft).toEqual({ ...taken, text: '' });

        const { draftUpdatedAt } = relay.value;
        // The harness now reports the chosen modes, so the draft has done its work and is dropped,
        // with a stamp one later than before.
        relay.change({ lastMode: taken });
        hear();
        await vi.runAllTimersAsync();
        expect(relay.value).toMatchObject({ draft: null, draftUpdatedAt: draftUpdatedAt! + 1 });
        expect(held().permissionMode).toBe('read-only');
    });

    it("keeps its modes where the harness comes to another device's message just as the draft is dropped", async () => {
        const lastMode = { providerId: 'acme', modelId: 'large', effort: 'low', serviceTier: null };
        const [reading, full] = ['read-only', 'full'].map((permissionMode) => ({ ...lastMode, permissionMode }));
        play({ lastMode: full });
        kezComposerSetMode('s1', { permissionMode: 'read-only' });
        kezComposerSetText('s1', 'Look');
        kezComposerClear('s1');
        await vi.runAllTimersAsync();
        // The harness reaches the mode chosen here, which starts the removal of the draft.
        relay.change({ lastMode: reading });
        // Just before that removal arrives, the record moves on to another device's mode. The hook
        // removes itself first, so it acts once. The removal must then be given up, or the choice
        // made here would be lost.
        relay.beforeWrite = () => {
            relay.beforeWrite = () => {};
            relay.change({ lastMode: full });
        };
        hear();
        await vi.runAllTimersAsync();
        expect([held().permissionMode, relay.value.draft]).toEqual(['read-only', { ...reading, text: '' }]);
    });

    it('keeps the modes that were chosen after a message until the harness has come to that', async () => {
        const auto = { providerId: 'acme', modelId: 'large', effort: 'low', serviceTier: null, permissionMode: 'auto' };
        // With receipts the harness names each message it has accepted, so the composer need not
        // judge by the record's last mode alone.
        play({ lastMode: auto, capabilities: { messageReceipts: true } as never });
        kezComposerSetMode('s1', { permissionMode: 'full' });
        kezComposerSetText('s1', 'Go');
        const base = { createdAt: NOW, isSidechain: false };
        // Sending consists of the user's message in the store and the clearing of the composer.
        const send = (id: string) => {
            const content = { type: 'text' as const, text: 'Go' };
            storage.getState().applyMessages('s1', [{ ...base, id, localId: id, role: 'user', content }]);
            kezComposerClear('s1');
        };
        // The receipt refers to the message by its local id.
        const accept = (ref: string) => {
            const content = { type: 'user-message-accepted' as const, ref };
            storage.getState().applyMessages('s1', [{ ...base, id: `${ref}!`, localId: null, role: 'event', content }]);
            return vi.runAllTimersAsync();
        };
        send('l1');
        // This goes back to the mode that the record still shows. Judged by the record alone the
        // draft would look finished, but the harness has yet to come to the message sent with
        // `full`.
        kezComposerSetMode('s1', { permissionMode: 'auto' });
        await vi.runAllTimersAsync();
        expect(relay.value.draft).toEqual({ ...auto, text: '' });

        // The harness has now come to that message. The later choice of `auto` differs from its
        // mode, so the draft stays.
        relay.change({ lastMode: { ...auto, permissionMode: 'full' } });
        hear();
        await accept('l1');
        expect([held().permissionMode, relay.value.draft]).toEqual(['auto', { ...auto, text: '' }]);

        // The next message carries the chosen mode. The draft goes once its receipt and the record have come, in either
        // order.
        send('l2');
        // The receipt comes first here. The record still says `full`, so the draft has to wait for
        // that too.
        await accept('l2');
        expect(relay.value.draft).not.toBeNull();
        relay.change({ lastMode: auto });
        hear();
        await vi.runAllTimersAsync();
        expect([held().permissionMode, relay.value.draft]).toEqual(['auto', null]);
    });

    it('of other harnesses is left alone', async () => {
        // Without this member the session does not belong to the harness whose drafts are handled
        // here, so neither the store nor the relay changes.
        play({ client: undefined });
        kezComposerSetText('s1', 'Hi');
        kezComposerSetMode('s1', { effortLevel: 'low' });
        await vi.runAllTimersAsync();
        expect([held().draft, texts()]).toEqual([undefined, []]);
    });

    it('has a stamp later than any other, even of a clock that runs ahead', () => {
        // Three times compete: the clock at NOW, the session's stamp at NOW + 10 and the record's
        // at NOW + 5_000. The new stamp is one more than the latest of them.
        play({ draftUpdatedAt: NOW + 5_000 }, { draftUpdatedAt: NOW + 10 });
        kezComposerSetText('s1', 'Hi');
        expect(held().draftUpdatedAt).toBe(NOW + 5_001);
    });
});

describe('writing', () => {
    it('leaves alone what only a newer harness knows, also after a conflict', async () => {
        // These members do not fit the `Metadata` type, hence the cast below. They must come
        // through both writes unchanged.
        const newer = { summary: { text: 'Fix', by: 'ann' }, lastMode: { speed: 'fast' }, mcpServers: [{ name: 5 }] };
        relay = new PlayedMetadata(encryption, { ...held().metadata, ...newer } as unknown as Metadata);
        for (const text of ['Hi', 'Hi!']) {
            kezComposerSetText('s1', text);
            await vi.runAllTimersAsync();
            expect(relay.value).toMatchObject({ ...newer, draft: { text } });
        }
    });

    it('changes during a write make one further write', async () => {
        // Two changes arrive while the first write is on its way. The limit to the first attempt
        // keeps later writes from causing new changes without end.
        relay.beforeWrite = (attempt) => {
            if (attempt > 1) return;
            kezComposerSetMode('s1', { permissionMode: 'auto' });
            kezComposerSetMode('s1', { permissionMode: 'read-only' });
        };
        kezComposerSetMode('s1', { permissionMode: 'plan' });
        await vi.advanceTimersByTimeAsync(0);
        // The store still has the old version, so the second write first conflicts with the first one.
        expect(relay.writes.map(({ draft }) => draft?.permissionMode)).toEqual(['plan', 'read-only']);
    });

    it('is tried again, later and later, while there is a connection', async () => {
        kezComposerSetText('s1', 'Hi');
        const times: number[] = [];
        vi.mocked(apiSocket.emitWithAck).mockImplementation(async () => {
            // Counts from the first attempt, which comes after the typing pause of 250 ms.
            times.push(Date.now() - NOW - 250);
            return { result: 'error' } as never;
        });
        await vi.advanceTimersByTimeAsync(92_000);
        // The gaps double from 1 second to 16 and then stay at 30: 1, 2, 4, 8, 16, 30, 30.
        expect(times).toEqual([0, 1_000, 3_000, 7_000, 15_000, 31_000, 61_000, 91_000]);

        // Ten minutes without a connection add no attempt.
        storage.getState().setSocketStatus('disconnected');
        await vi.advanceTimersByTimeAsync(600_000);
        expect(times).toHaveLength(8);
        // Takes the place of the mock that answers with errors. The new connection then brings the
        // write at once, without the rest of the last gap.
        relay = new PlayedMetadata(encryption, relay.value);
        storage.getState().setSocketStatus('connected');
        await vi.advanceTimersByTimeAsync(0);
        expect(texts()).toEqual(['Hi']);
    });

    it('waits for a shorter text where the record would cost the connection', async () => {
        // 16 characters 48_000 times, so 768_000 in all.
        const log = 'a line of a log\n'.repeat(48_000);
        kezComposerSetText('s1', log);
        kezComposerSetMode('s1', { permissionMode: 'plan' });
        await vi.advanceTimersByTimeAsync(250);
        // Nothing is sent and no timer is left, so such a text is not tried again merely because
        // time passes.
        expect([vi.mocked(apiSocket.emitWithAck).mock.calls.length, vi.getTimerCount()]).toEqual([0, 0]);
        // Neither news of the record nor a new connection may set off the write. The long text
        // stays in the store, so nothing typed is lost.
        relay.change({ host: 'renamed' });
        hear();
        storage.getState().setSocketStatus('disconnected');
        storage.getState().setSocketStatus('connected');
        await vi.runAllTimersAsync();
        expect([held().draft === log, texts()]).toEqual([true, []]);

        kezComposerSetText('s1', 'Look at the log');
        await vi.runAllTimersAsync();
        // The mode chosen while the text was too long is written together with the shorter one.
        expect(relay.value.draft).toMatchObject({ text: 'Look at the log', permissionMode: 'plan' });
    });

    // The text typed here gets its stamp at about NOW, between the two cases, and the later draft
    // wins. The other device's change makes version 2, and a write from here makes 3. Its new host
    // name must arrive in both cases, whichever draft is kept.
    it.each([
        { case: 'older', stamp: NOW - 1, written: ['mine'], shown: 'mine', version: 3 },
        { case: 'newer', stamp: NOW + 1_000, written: [], shown: 'theirs', version: 2 },
    ])('against an $case draft of another device', async ({ stamp, written, shown, version }) => {
        const mode = { providerId: 'acme', modelId: 'large', effort: 'low', serviceTier: null, permissionMode: 'auto' };
        relay.change({ draft: { ...mode, text: 'theirs' }, draftUpdatedAt: stamp, host: 'renamed' });
        kezComposerSetText('s1', 'mine');
        // Writes without waiting for the pause in typing.
        kezComposerFlushPending('s1');
        await vi.advanceTimersByTimeAsync(0);
        expect(texts()).toEqual(written);
        expect(held()).toMatchObject({ draft: shown, metadata: { host: 'renamed' }, metadataVersion: version });
        expect(relay.value.host).toBe('renamed');
    });

    it('ends quietly when the session is gone', async () => {
        // Raises the relay's version without changing the record, so the first write meets a
        // conflict. The session has left the store by then, so there is nothing to try again with
        // and nothing to log.
        relay.change({});
        relay.beforeWrite = () => holdSessions();
        kezComposerSetText('s1', 'Hi');
        await vi.runAllTimersAsync();
        expect(relay.writes).toEqual([]);
        expect(console.error).not.toHaveBeenCalled();
    });
});

describe('modes', () => {
    // `small` knows neither `high` nor a tier, so the effort falls to its default `medium` and the
    // tier to null. An effort that the new model has is kept, and null means the model's default.
    // A permission mode alone leaves the effort unchecked, even one that the model does not list.
    it.each([
        {
            case: 'a model without the effort and the tier',
            before: { modelMode: 'acme:large', effortLevel: 'high', serviceTier: 'fast' },
            modes: { modelMode: 'acme:small' },
            after: { draft: '', modelMode: 'acme:small', effortLevel: 'medium', serviceTier: null },
        },
        {
            case: 'a model that has the effort',
            before: { modelMode: 'acme:small', effortLevel: 'low', serviceTier: null, draft: 'Hi' },
            modes: { modelMode: 'acme:large' },
            after: { draft: 'Hi', modelMode: 'acme:large', effortLevel: 'low', serviceTier: null },
        },
        {
            case: 'no effort',
            before: { modelMode: 'acme:large', effortLevel: 'high' },
            modes: { effortLevel: null },
            after: { modelMode: 'acme:large', effortLevel: 'low' },
        },
        {
            case: 'a permission mode alone',
            before: { modelMode: 'acme:large', effortLevel: 'odd' },
            modes: { permissionMode: 'auto' },
            after: { permissionMode: 'auto', effortLevel: 'odd' },
        },
    ])('choosing $case', async ({ before, modes, after }) => {
        play({}, before);
        sessionSetAgentModes('s1', modes);
        expect(held()).toMatchObject(after);
        await vi.advanceTimersByTimeAsync(0);
        // What was written must equal a draft composed from the session in the store, so both
        // sides show the same modes.
        expect(relay.value.draft).toEqual(composeKezDraft(held()));
    });
});

// These cases show which source wins. A null tier on the session is a choice and beats the `fast`
// of the last message. A `modelMode` of `:` and a draft with empty names both count as naming no
// model, so the record's `model` is used, with its default effort `low`. A mode is split at its
// first colon alone: `other:a:b` gives provider `other` and model `a:b`. Effort and tier of a
// model outside the catalogue are kept as they are.
it.each([
    {
        case: 'nothing is known',
        metadata: {},
        fields: {},
        draft: { text: '', providerId: '', modelId: '', effort: '', serviceTier: null, permissionMode: '' },
    },
    {
        case: 'the harness runs on its own',
        metadata: {
            currentModelProviderId: 'acme',
            currentModelCode: 'old',
            currentThoughtLevelCode: 'deep',
            currentOperatingModeCode: 'auto',
            session: { status: 'idle', modelLocked: false, serviceTier: 'fast' },
        },
        fields: {},
        draft: { providerId: 'acme', modelId: 'old', effort: 'deep', serviceTier: 'fast', permissionMode: 'auto' },
    },
    {
        case: 'only one member names the model, and a draft of an older phone names none',
        metadata: {
            model: { providerId: 'acme', id: 'large' },
            currentOperatingModeCode: 'auto',
            draft: { text: 'H', providerId: '', modelId: '', effort: '', serviceTier: null, permissionMode: '' },
        },
        fields: { modelMode: ':' },
        draft: { providerId: 'acme', modelId: 'large', effort: 'low', permissionMode: 'auto' },
    },
    {
        case: 'the last message had a mode',
        metadata: {
            lastMode: {
                providerId: 'acme',
                modelId: 'large',
                effort: 'high',
                serviceTier: 'fast',
                permissionMode: 'p',
            },
        },
        fields: { serviceTier: null },
        draft: { providerId: 'acme', modelId: 'large', effort: 'high', serviceTier: null, permissionMode: 'p' },
    },
    {
        case: 'the model is not in the catalogue and has colons',
        metadata: {},
        fields: { modelMode: 'other:a:b', effortLevel: 'max', serviceTier: 'fast' },
        draft: { providerId: 'other', modelId: 'a:b', effort: 'max', serviceTier: 'fast' },
    },
])('a draft where $case', ({ metadata, fields, draft }) => {
    const session = sampleSession({ metadata: sampleKezMetadata({ models, ...metadata }), ...fields });
    // Compares just the members that a case names, so most cases leave the text unchecked.
    expect(composeKezDraft(session)).toMatchObject(draft);
});
