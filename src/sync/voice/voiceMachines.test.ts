/*
 * Drives the voice command, the spoken words and the gate with fake surroundings and fake timers,
 * so that minutes pass at once. Three builders, one for each machine, return the real object
 * together with the lists and sets that record what it did. The tests act, let time go by with
 * `pass`, and compare those records. Besides the fixed cases, two tests play seeded random series
 * of acts and check rules that must hold in whatever order things happen.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { delay, systemClock } from '@/utils/async/time';
import { SpokenWords } from './spokenWords';
import { VoiceCommand, type VoiceCommandServices } from './voiceCommand';
import { VoiceGate, type VoiceGateServices } from './voiceGate';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());
/**
 * The async variant lets promise callbacks run between timers, so a step that awaits something can
 * set its next timer in time. Even `pass(0)` is of use: it lets steps go on that need no time.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

/**
 * Gives the same rolls for the same seed, so a failure that names its seed can be played again.
 * `roll` returns 0 to `sides - 1`. Seed 0 starts from state 1, the first step makes it 1103527590,
 * and `roll(3)` then gives 4310654 % 3 = 2.
 */
function dice(seed: number) {
    let state = seed * 7919 + 1;
    const roll = (sides: number) => {
        // `Math.imul` keeps the low 32 bits exact, which a plain product would round away, and
        // `>>> 0` keeps the state from being negative, and so the remainder too.
        state = (Math.imul(state, 1103515245) + 12345) >>> 0;
        // The low bits of such a generator repeat after few steps, so eight of them are dropped
        // first.
        return (state >>> 8) % sides;
    };
    // Spends one roll for any number of items. An item that is listed twice is twice as likely.
    return { roll, pick: <Item>(...items: Item[]) => items[roll(items.length)]! };
}

const HEARD = { ref: 'r', text: 'Go', confidence: 1, requires_user_check: false };

/** The recorder refuses what the phone's recorder refuses, and its steps take the time that `wait` gives them. */
function playCommand(call: VoiceCommandServices['call'], wait = async () => {}) {
    // The phase goes from free through prepared, running and stopping back to free. A `prepare` in
    // any phase but free is counted as a refusal rather than thrown, so that a test can ask for
    // the count at its end.
    const device = {
        phase: 'free',
        files: new Set<string>(),
        refusals: 0,
        haptics: 0,
        hasLine: true,
        // Replaced by the handler that `prepare` receives. Calling it plays a phone that breaks
        // the recording off.
        breakOff: () => {},
    };
    const outcomes: string[] = [];
    const command = new VoiceCommand({
        clock: systemClock,
        recorder: {
            prepare: async (onBroken) => {
                device.breakOff = onBroken;
                if (device.phase !== 'free') device.refusals++;
                device.phase = 'prepared';
                await wait();
            },
            record: () => {
                device.phase = 'running';
            },
            // The phase stays at stopping while `wait` lasts, so a `prepare` in that time counts
            // as refused. The file exists from the end of the stop, and stays in `files` until
            // `deleteFile` is called for it. A stop while free makes no file.
            stop: async () => {
                if (device.phase === 'free') return null;
                device.phase = 'stopping';
                await wait();
                device.phase = 'free';
                const file = crypto.randomUUID();
                device.files.add(file);
                return file;
            },
            level: () => 0,
        },
        requestPermission: () => wait().then(() => ({ granted: true })),
        readBase64: () => wait().then(() => 'AAAA'),
        deleteFile: (file) => device.files.delete(file),
        call,
        // Reads `hasLine` at the moment of asking, so a call can take the line away while it runs.
        watchLine: () => ({ wasCut: () => !device.hasLine, end: () => {} }),
        newId: () => crypto.randomUUID(),
        onNearingLimit: () => device.haptics++,
        // The ellipsis marks words that do not count as whole, so one string shows session, text
        // and completeness.
        onHeard: ({ sessionId, text }, _, isWhole) => outcomes.push(`${sessionId}: ${text}${isWhole ? '' : '…'}`),
        onFailed: (errorKey) => outcomes.push(errorKey),
    });
    command.aimAt('machine', 'session');
    // The first `pass(0)` lets the steps before the recording finish, so that with the default
    // `wait` the given time is the length of the recording. The last one lets the call be
    // answered. The array returned is the live one and grows with later outcomes.
    const hold = async (milliseconds: number) => {
        command.startRecording();
        await pass(0);
        await pass(milliseconds);
        command.releaseMic();
        await pass(0);
        return outcomes;
    };
    return { command, device, outcomes, hold };
}

describe('hold to talk', () => {
    // 299 ms is too short to be sent and 300 ms is just enough. At 45 s the recording has ended
    // before the release, so its words come as cut off, after one warning of the limit.
    it.each([
        [299, [], 0],
        [300, ['session: Go'], 0],
        [45_000, ['session: Go…'], 1],
    ])('a hold of %i ms ends as %j', async (milliseconds, outcomes, haptics) => {
        const { hold, device } = playCommand(async () => HEARD);
        expect([await hold(milliseconds), device.haptics]).toEqual([outcomes, haptics]);
    });

    it('calls once more with the same recording when the line goes with the call, and then tells that it is lost', async () => {
        for (const [failures, outcome] of [
            [1, 'session: Go'],
            [2, 'errorNetwork'],
        ] as const) {
            const ids: string[] = [];
            const { device, hold } = playCommand(async (_, __, { msg_id }) => {
                device.hasLine = false;
                // `push` returns the new length, which is the number of this call. With `failures`
                // 1, call 1 throws and call 2 is answered; with 2, both throw and no third call
                // follows.
                if (ids.push(msg_id) <= failures) throw new Error('Lost');
                return HEARD;
            });
            expect([await hold(1_000), ids.length, new Set(ids).size]).toEqual([[outcome], 2, 1]);
        }
    });

    it('writes down for the session that was spoken to, and keeps what waits until something is said in its place', async () => {
        // Used up in order: the first recording has to wait for a model, the second is not
        // understood, and whatever is asked after that is heard.
        const answers: unknown[] = [{ error: 'ASR_MODEL_MISSING' }, { error: 'ASR_FAILED' }];
        const { command, outcomes, hold } = playCommand(async () => answers.shift() ?? HEARD);
        await hold(1_000);
        command.aimAt('machine', 'another session');
        // Recording something and cancelling it must not cost the recording that waits.
        command.startRecording();
        await pass(15_000);
        command.cancelRecording();
        expect(command.state.getState().status).toBe('waitingModel');
        await hold(1_000);
        // The failure belongs to the second recording. The first one still waits and is heard
        // within the next ten seconds, for the session that was aimed at when it was spoken.
        expect(outcomes).toEqual(['errorAudioDecode']);
        await pass(10_000);
        expect([outcomes.slice(1), command.state.getState().status]).toEqual([['session: Go'], 'idle']);
    });

    // Only the speaker's own release makes the words whole. Each other ending expects the
    // ellipsis.
    it.each([
        ['startRecording', 'endUnseen', 'session: Go…'],
        ['startRecording', 'the limit', 'session: Go…'],
        ['startRecording', 'the phone', 'session: Go…'],
        ['startByItself', 'releaseMic', 'session: Go'],
        ['startByItself', 'endUnseen', 'session: Go…'],
        ['startByItself', 'the limit', 'session: Go…'],
    ] as const)(
        'knows of what %s began and %s ended whether its speaker has ended it, also after another one',
        async (begin, end, outcome) => {
            // The missing model keeps the first recording waiting while one of the other kind
            // begins and is cancelled. If the way it ended were kept for the command and not for
            // the recording, the second one would overwrite it here.
            const answers: unknown[] = [{ error: 'ASR_MODEL_MISSING' }];
            const { command, device, outcomes } = playCommand(async () => answers.shift() ?? HEARD);
            command[begin]();
            await pass(1_000);
            if (end === 'the limit') await pass(30_000);
            else if (end === 'the phone') device.breakOff();
            else command[end]();
            await pass(0);
            command[begin === 'startByItself' ? 'startRecording' : 'startByItself']();
            await pass(1_000);
            command.cancelRecording();
            await pass(10_000);
            expect(outcomes).toEqual([outcome]);
        },
    );

    it('writes down every part of what goes on while the computer has no model yet, and counts none of it as whole', async () => {
        const ids: string[] = [];
        // Rises with each call: at -3, -2 and -1 the model is missing, and from the fourth call on
        // it is there.
        let models = -3;
        const { outcomes, hold } = playCommand(async (_, __, { msg_id }) => {
            if (models++ < 0) return { error: 'ASR_MODEL_MISSING' };
            // Numbers the parts by the order in which their ids are first understood, so the text
            // also shows the order of the calls. An id that is asked again keeps its number.
            if (!ids.includes(msg_id)) ids.push(msg_id);
            return { ...HEARD, text: `part ${ids.indexOf(msg_id) + 1}` };
        });
        await hold(31_000);
        await hold(1_000);
        await hold(1_000);
        expect(outcomes).toEqual([]);
        await pass(10_000);
        // One outcome for all three recordings, in the order they were spoken. It has the ellipsis
        // although the last two were ended by a release.
        expect(outcomes).toEqual(['session: part 1 part 2 part 3…']);
    });

    // The words that were understood are told first and the error after them, whichever part was
    // lost.
    it.each([
        ['first', ['session: part 2…', 'errorAudioDecode']],
        ['second', ['session: part 1…', 'errorAudioDecode']],
    ])(
        'loses only the %s of two parts that waited for a model where nobody understands that one',
        async (lost, outcomes) => {
            const ids: string[] = [];
            let models = -2;
            const played = playCommand(async (_, __, { msg_id }) => {
                if (models++ < 0) return { error: 'ASR_MODEL_MISSING' };
                if (!ids.includes(msg_id)) ids.push(msg_id);
                const part = ids.indexOf(msg_id);
                // `indexOf` turns the name into a position: 'second' gives 1, so the second id
                // fails and the first is heard as `part 1`.
                return part === ['first', 'second'].indexOf(lost)
                    ? { error: 'ASR_FAILED' }
                    : { ...HEARD, text: `part ${part + 1}` };
            });
            await played.hold(31_000);
            await played.hold(1_000);
            await pass(60_000);
            expect(played.outcomes).toEqual(outcomes);
        },
    );

    it('asks thirty times more for a missing model, with the same recording, and counts failures among them', async () => {
        const ids: string[] = [];
        const { command, outcomes, hold } = playCommand(async (_, __, { msg_id }) => {
            // Each even call throws, so 15 of the 31 calls fail and 16 say that the model is
            // missing. Both kinds count towards the same total.
            if (ids.push(msg_id) % 2 === 0) throw new Error('No answer');
            return { error: 'ASR_MODEL_MISSING' };
        });
        await hold(1_000);
        // Thirty repeats ten seconds apart take 300,000 ms, so one millisecond less must find it
        // still waiting.
        await pass(299_999);
        expect(command.state.getState().status).toBe('waitingModel');
        await pass(100_000);
        expect([outcomes, ids.length, new Set(ids).size]).toEqual([['errorModelMissing'], 31, 1]);
    });

    it('never records unseen, leaves no file and can always record again, whatever happens in whichever order', async () => {
        let recordings = 0;
        for (let seed = 0; seed < 150; seed++) {
            const { roll, pick } = dice(seed);
            // Drawn anew for each step of the recorder and each call, so that acts fall before,
            // into and after the steps.
            const wait = () => delay(pick(0, 20, 400));
            const answer = () => pick<unknown>(HEARD, { error: 'ASR_MODEL_MISSING' }, 7);
            const { command, device } = playCommand(
                () => wait().then(() => (roll(4) ? answer() : Promise.reject(new Error('Lost')))),
                wait,
            );
            let isWanted = false;
            for (let step = 0; step < 40; step++) {
                // The methods are handed over without their object, so they must work unbound.
                // `startRecording` stands twice, which makes two acts in five a start.
                const act = pick(
                    command.startRecording,
                    command.startRecording,
                    command.releaseMic,
                    command.cancelRecording,
                    command.reset,
                );
                act();
                // A recording is wanted while the latest act was a start. The reverse is not
                // required: after a start, the phone may not run yet or may have reached the
                // limit.
                isWanted = act === command.startRecording;
                await pass(pick(0, 10, 30, 450, 1_000, 11_000));
                const isRunning = device.phase === 'running';
                recordings += Number(isRunning);
                expect([isRunning, isRunning && !isWanted], `seed ${seed}`).toEqual([
                    command.state.getState().status === 'recording',
                    false,
                ]);
            }
            command.reset();
            // A minute lets the steps that are still under way come to their end. A file, refusal
            // or timer left after it means that some order of acts was not cleared up.
            await pass(60_000);
            const end = [
                device.phase,
                device.files.size,
                device.refusals,
                command.state.getState().status,
                vi.getTimerCount(),
            ];
            expect(end, `seed ${seed}`).toEqual(['free', 0, 0, 'idle', 0]);
        }
        // Keeps the test from passing because hardly anything was recorded: of 6,000 looks, more
        // than 300 must have found the phone recording.
        expect(recordings).toBeGreaterThan(300);
    });
});

describe('what was heard', () => {
    const HALF = { sessionId: 's', text: 'First half ' };
    const REST = { sessionId: 's', text: 'and the rest' };
    // `submitted` takes what is sent and, marked with `back: `, what is given back, so one list
    // shows the order of both. `push` returns a length above 0, so `submit` answers 'sent' each
    // time.
    function playWords(confirmMode: string) {
        const submitted: string[] = [];
        const words = new SpokenWords({
            clock: systemClock,
            submit: async (_, text) => (submitted.push(text) > 0 ? 'sent' : 'failed'),
            giveBack: ({ text }) => submitted.push(`back: ${text}`),
            tellRefusal: () => {},
            confirmMode: () => confirmMode,
            isInFront: () => true,
            isPutAway: () => false,
        });
        return { words, submitted };
    }

    it.each(['auto_trusted', 'confirm_always'])(
        'with %s goes on from what was cut off, as it was changed, and waits to be sent',
        async (confirmMode) => {
            const { words, submitted } = playWords(confirmMode);
            words.hear(HALF, false, false);
            // Far longer than the four seconds after which whole words go out with 'auto_trusted'.
            // What was cut off must still be there.
            await pass(60_000);
            words.edit('First part');
            words.hear(REST, false, true);
            await pass(60_000);
            expect([words.state.getState().toCheck?.text, submitted]).toEqual(['First part and the rest', []]);
            // The joined text goes on taking what follows, though its latest piece was whole.
            words.hear({ sessionId: 's', text: 'and one more' }, false, true);
            await pass(60_000);
            await words.sendChecked();
            expect([words.state.getState().toCheck, submitted]).toEqual([
                null,
                ['First part and the rest and one more'],
            ]);
        },
    );

    // One is said at 0 s and goes at 4 s. The next three are said at 3 s, and `undo` at 4 s takes
    // Two, the first in line. Three then has four seconds of its own and goes at 8 s, without
    // Four.
    it('sends each command after its own seconds, and undoes one at a time', async () => {
        const { words, submitted } = playWords('auto_trusted');
        const say = (text: string) => words.hear({ sessionId: 's', text }, false, true);
        say('One');
        await pass(3_000);
        for (const text of ['Two', 'Three', 'Four']) say(text);
        await pass(1_000);
        expect(submitted).toEqual(['One']);
        words.undo();
        await pass(3_999);
        expect(submitted).toEqual(['One']);
        await pass(1);
        expect(submitted).toEqual(['One', 'Three']);
        say('Five');
        await pass(3_999);
        // Somebody has come back to the app, and looks first.
        words.countAnew();
        // Four was one millisecond from going when the count began anew, so another 3,999 ms must
        // not send it.
        await pass(3_999);
        expect(submitted).toEqual(['One', 'Three']);
        words.leave();
        await pass(10_000);
        expect(submitted).toEqual(['One', 'Three', 'back: Five', 'back: Four']);
    });

    it('gives way to new words where its speaker had ended it, or speaks to another session', () => {
        // The first case has whole words in the same session, the second has cut-off words in
        // another one. Either is enough to replace the old text instead of joining it.
        for (const [isWhole, sessionId] of [
            [true, 's'],
            [false, 'another'],
        ] as const) {
            const { words } = playWords('confirm_always');
            words.hear(HALF, false, isWhole);
            words.hear({ ...REST, sessionId }, false, true);
            expect(words.state.getState().toCheck?.text).toBe('and the rest');
        }
    });
});

/** The computer's side: it keeps the first outcome of each instruction. `arrives` says which answers reach the phone. */
function playGate(send: VoiceGateServices['send'], arrives = async () => true) {
    const outcomes = new Map<string, { status: string; reason?: string }>();
    const asked: string[] = [];
    const returned: string[] = [];
    let open: string | null = null;
    const gate = new VoiceGate({
        clock: systemClock,
        newId: () => 'id',
        send,
        giveBack: ({ text }) => returned.push(text),
        call: async (_, method, params) => {
            // A check brings `text`, which then serves as the `ref` too, and a decision brings the
            // `ref` itself. That is why the tests can look up an outcome by what was said, as with
            // 'Pay'.
            const { text = '', ref = text, decision } = params as Record<string, string | undefined>;
            asked.push(method);
            if (decision && !outcomes.has(ref))
                outcomes.set(
                    ref,
                    decision === 'reject' ? { status: 'denied', reason: 'rejected' } : { status: 'approved' },
                );
            const held = {
                decision: 'pending',
                ref,
                risk: 'destructive',
                rule_id: 'funds',
                summary: '',
                detail: ref,
                timeout_s: 7,
                session_bypass_allowed: true,
            };
            let answer: object = { ref, ...(outcomes.get(ref) ?? { status: 'pending' }) };
            if (method === 'voice-gate-check') {
                // One instruction can be open at a time. Another check is denied until the open
                // one has an outcome.
                const isFree = open === null || outcomes.has(open);
                answer = isFree ? held : { decision: 'deny', code: 'CONFIRM_DENIED' };
                if (isFree) open = ref;
            }
            // The decision and `open` are already stored here. So a lost answer leaves the
            // computer changed, and the phone has to ask again to learn of it.
            if (await arrives()) return answer;
            throw new Error('Lost');
        },
    });
    gate.aimAt('machine');
    return { gate, outcomes, asked, returned };
}

describe('the gate', () => {
    it('asks every five seconds, and every second after the deadline until it knows', async () => {
        const { gate, outcomes, asked, returned } = playGate(async () => true);
        expect([await gate.gateSubmit('s', 'x'.repeat(4_001)), asked]).toEqual(['failed', []]);
        await gate.gateSubmit('s', 'Pay');
        await pass(9_000);
        // The first call is the check and is not counted. With a deadline of 7 s, the questions
        // come at 5, 7, 8 and 9 s, which makes four.
        expect([asked.length - 1, gate.state.getState().remainingSeconds]).toEqual([4, 0]);
        outcomes.set('Pay', { status: 'denied', reason: 'timeout' });
        await pass(1_000);
        expect(gate.state.getState()).toMatchObject({ pending: null, terminal: { kind: 'timeout' } });
        expect(returned).toEqual(['Pay']);
        await pass(2_500);
        expect([gate.state.getState().terminal, vi.getTimerCount()]).toEqual([null, 0]);
    });

    it('asks no longer about a command whose session was left, even while it was still being asked', async () => {
        // With 0 the check is answered before `close` comes at 500 ms, so the outcome is
        // 'pending'. With 1,000 it is still under way, and the outcome is 'left'. The computer
        // must hear a rejection in both cases.
        for (const wait of [0, 1_000]) {
            const { gate, outcomes } = playGate(
                async () => true,
                () => delay(wait).then(() => true),
            );
            const outcome = gate.gateSubmit('s', 'Pay');
            await pass(500);
            gate.close();
            await pass(5_000);
            expect([await outcome, outcomes.get('Pay')?.reason]).toEqual([wait ? 'left' : 'pending', 'rejected']);
        }
    });

    it.each([true, false])(
        'gives back what was approved, whose answer comes after its session was left: %s',
        async (arrives) => {
            const { gate, asked, returned } = playGate(
                async () => true,
                // The answer to the first decision is slow.
                () =>
                    asked.at(-1) === 'voice-gate-respond' ? delay(2_000).then(() => arrives) : Promise.resolve(true),
            );
            await gate.gateSubmit('s', 'Pay');
            // Not awaited, because its answer needs two seconds of fake time that pass further
            // down. The computer has stored the approval at once, so it can take the next
            // instruction meanwhile.
            void gate.respondDecision('approve_once');
            await pass(1_000);
            await gate.gateSubmit('s', 'Tidy up');
            gate.close();
            await pass(5_000);
            expect(returned.sort()).toEqual(['Pay', 'Tidy up']);
        },
    );

    it('sends what was said once, and only when approved; or gives it back, unless its speaker has said no', async () => {
        let [sentInAll, returnedInAll, retriesOffered] = [0, 0, 0];
        for (let seed = 0; seed < 300; seed++) {
            const { roll, pick } = dice(seed);
            const wait = () => delay(pick(0, 50, 3_000, 6_000));
            const sent: string[] = [];
            const send = async (_: string, text: string) => {
                await wait();
                if (roll(5) === 0) throw new Error('No keys');
                // Of the sends that do not throw, one in four returns false. A text enters `sent`
                // only if it went out.
                return roll(4) > 0 && sent.push(text) > 0;
            };
            const { gate, outcomes, returned } = playGate(send, () => wait().then(() => roll(3) > 0));
            const words = new SpokenWords({
                clock: systemClock,
                submit: gate.gateSubmit,
                // The gate and the words give back into the same list, so a command that both
                // return shows up twice.
                giveBack: ({ text }) => returned.push(text),
                tellRefusal: () => {},
                confirmMode: () => (roll(2) ? 'auto_trusted' : 'confirm_always'),
                isInFront: () => speaker !== 'elsewhere',
                isPutAway: () => speaker === 'in another app',
            });
            let speaker = 'here';
            const lies: string[] = [];
            gate.state.subscribe(({ terminal }) => {
                if (terminal?.kind.startsWith('approved') && !sent.includes(terminal.detail))
                    lies.push(terminal.detail);
                if (terminal?.retry) retriesOffered++;
            });
            // What the speaker gave up. Being in this set excuses a command from ending nowhere,
            // but not from being sent twice or without approval.
            const refused = new Set<string | undefined>();
            const said: string[] = [];
            const say = () => {
                const heard = { sessionId: 's', text: `command ${said.length}` };
                said.push(heard.text);
                const { toCheck } = words.state.getState();
                // New words join waiting ones that were cut off and are not just being sent.
                // Otherwise they replace them, and the old text counts as given up, unless its
                // sending had failed: then it must still be sent or come back.
                const goesOn = toCheck && !toCheck.isWhole && toCheck.sendState !== 'sending';
                if (toCheck?.sendState !== 'failed' && !goesOn) refused.add(toCheck?.text);
                words.hear(heard, false, roll(4) > 0);
            };
            const refuse = (how: () => unknown) => {
                // Read before `how` runs, since the act may take the text out of the state. For
                // `undo` the text is the first in line, and for an act that is not named below it
                // is the pending one.
                const [{ pending, terminal }, { soon, toCheck }] = [gate.state.getState(), words.state.getState()];
                if (how === words.undo) refused.add(soon[0]?.text);
                else if (how === words.discard) refused.add(toCheck?.text);
                else if (how === gate.dismissTerminal) refused.add(terminal?.retry?.text);
                else refused.add(pending?.text);
                how();
            };
            for (let step = 0; step < 40; step++) {
                pick<() => unknown>(
                    say,
                    say,
                    words.sendChecked,
                    () => gate.respondDecision(pick('approve_once', 'approve_session')),
                    () => gate.respondDecision('approve_once'),
                    gate.retrySend,
                    gate.retrySend,
                    () => refuse(pick(words.undo, words.discard, gate.dismissTerminal)),
                    () => refuse(() => gate.respondDecision('reject')),
                    () => pick(gate.modifyInstruction, gate.close, words.takeBack)(),
                    () => {
                        speaker = pick('here', 'here', 'elsewhere', 'in another app');
                        if (speaker === 'elsewhere') words.takeBack();
                        else if (speaker !== 'here') words.putAway();
                    },
                )();
                await pass(pick(0, 60, 1_000, 5_000));
            }
            gate.close();
            words.leave();
            await pass(60_000);
            sentInAll += sent.length;
            returnedInAll += returned.length;
            const unapproved = sent.filter((text) => outcomes.get(text)?.status !== 'approved');
            // One text may hold several commands, if their speaker was cut off.
            const partsOf = (texts: Iterable<string | undefined>) =>
                [...texts].flatMap((text) => text?.match(/command \d+/g) ?? []);
            // If 'command 3 command 4' went out as one text, both commands count as ended.
            const ends = partsOf([...sent, ...returned]);
            const lost = said.filter((text) => !ends.includes(text) && !partsOf(refused).includes(text));
            // A position after the first one means a second end, such as being sent and also given
            // back.
            const twice = ends.filter((text, at) => ends.indexOf(text) !== at);
            expect([lost, twice, unapproved, lies, vi.getTimerCount()], `seed ${seed}`).toEqual([[], [], [], [], 0]);
        }
        // Each of the three paths must have been taken more than 50 times over the 300 seeds, or
        // the empty lists above would prove little.
        expect(Math.min(sentInAll, returnedInAll, retriesOffered)).toBeGreaterThan(50);
    });
});
