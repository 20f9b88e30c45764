/*
 * Checks how an answer to a permission request travels to the computer, and how the session's mode
 * follows the decision that comes back. The sessions live in the store while the socket is played:
 * `hold` and `decide` put agent states in place of the computer, `record` plays a newer metadata
 * version, and `call` counts what was sent. The usual path is to press, let something happen,
 * apply a decision, and compare the mode or the entry in `sentAnswers`. The order matters, because
 * a choice counts by whether it came before or after the press. Tests about a lost line switch
 * `socketStatus` by hand.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { AgentState } from '@/wire/agentState';
import { apiSocket } from '../relay/socket/apiSocket';
import { storage } from '../storage/storage';
import { sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { sessionSetAgentModes } from './agentModes';
import { answerPermission, type PermissionReply } from './permissionAnswer';
import { sendAnswer, sentAnswers } from './sentAnswers';
import { sessionAnswerQuestion, sessionCancelCommunication } from './sessionCalls';
import { holdSessions, playAccount } from './testing/playedRelay';

const plan = { tool: 'ExitPlanMode' };
const EVERYTHING: PermissionReply = {
    kind: 'everything',
    sent: { approved: true, mode: 'bypassPermissions' },
};
const YES: PermissionReply = { kind: 'yes', sent: { approved: true } };
const ALL_EDITS: PermissionReply = {
    kind: 'allEdits',
    sent: { approved: true, mode: 'acceptEdits' },
};

/**
 * Session and record both begin in plan mode, so a test can tell whether a decision or a choice
 * has moved the mode away from it.
 */
const hold = (agentState: AgentState, flavor = 'claude') =>
    holdSessions(
        sampleSession({
            agentState,
            permissionMode: 'plan',
            metadata: sampleMetadata({ flavor, permissionMode: 'plan' }),
        }),
    );
/**
 * Unless `more` brings open requests, r1 is now decided and no longer open. The tool is that of
 * the plan request, for which an approval without a mode means `default`.
 */
const decide = (decision: object, more: AgentState = {}, flavor?: string) =>
    hold({ ...more, completedRequests: { r1: { ...plan, ...decision } as never } }, flavor);
const mode = () => storage.getState().sessions.s1?.permissionMode;
/** Plays a new version of the session's record, with a mode from another device or something that the agent wrote. */
const record = (permissionMode: string, written: object = {}) => {
    // The version has to rise with the change: `isOwnWrite` takes exactly one step since the press
    // as a sign of this phone's own pending write.
    const session = storage.getState().sessions.s1!;
    const metadata = sampleMetadata({ flavor: 'claude', permissionMode, ...written });
    storage.getState().applySessions([{ ...session, metadata, metadataVersion: session.metadataVersion + 1 }]);
};
/**
 * Waits for one real timer, by which time the promise callbacks that were ready have run. With
 * fake timers it would not resolve by itself, so those tests advance the clock instead.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

let call: ReturnType<typeof vi.spyOn>;
const refreshSessionsOnce = vi.fn(async () => {});
beforeEach(async () => {
    await playAccount({ refreshSessionsOnce });
    // No write to the relay is confirmed by default, so a mode that is chosen here stays unwritten
    // until `record` plays it.
    vi.spyOn(apiSocket, 'emitWithAck').mockReturnValue(new Promise(() => {}));
    // Null settles the call without telling a decision; that has to come through the agent state.
    call = vi.spyOn(apiSocket, 'sessionRPC').mockResolvedValue(null);
    hold({ requests: { r1: plan } });
    storage.setState({ socketStatus: 'connected' });
});
afterEach(() => {
    // Removing the sessions ends the watch for decisions, which would reach into the next test.
    holdSessions();
    refreshSessionsOnce.mockReset();
    vi.useRealTimers();
    vi.restoreAllMocks();
});

// In the third case bypassPermissions was asked for, but the recorded approval has no mode. As the
// request was one to leave plan mode, `decision.mode ?? 'default'` gives `default`. In the last
// case acceptEdits was approved, yet the `agy` harness does not offer it, and the mode stays
// `plan`.
it.each<[string, PermissionReply, object, string, string?]>([
    ['this very answer', EVERYTHING, { status: 'approved', mode: 'bypassPermissions' }, 'bypassPermissions'],
    ['a refusal elsewhere', EVERYTHING, { status: 'denied' }, 'plan'],
    ['a plain "Yes" elsewhere', EVERYTHING, { status: 'approved' }, 'default'],
    ['a plain "Yes"', YES, { status: 'approved', mode: null }, 'default'],
    ['more than the plain "Yes" of here', YES, { status: 'approved', mode: 'acceptEdits' }, 'acceptEdits'],
    ['a mode that the harness lacks', ALL_EDITS, { status: 'approved', mode: 'acceptEdits' }, 'plan', 'agy'],
])('the mode follows the decision alone: %s', async (_, reply, decision, after, flavor) => {
    const answered = answerPermission('s1', 'r1', reply);
    await settled();
    // The call has been answered by now, but the mode must wait for the recorded decision, since
    // another phone may have been quicker.
    expect(mode()).toBe('plan');
    decide(decision, {}, flavor);
    await answered;
    expect(mode()).toBe(after);
    expect(sentAnswers.of('s1', 'r1')).toBeUndefined();
});

// The last two cases differ in the tool. With `default` known at the press, a record that says
// `plan` would be a new choice. For `ExitPlanMode` it is excused as the mode that the request
// asked to leave, so acceptEdits follows. For `Edit` it is not excused, and `plan` stays.
it.each<[string, PermissionReply, () => void, string, string?]>([
    ['here', EVERYTHING, () => sessionSetAgentModes('s1', { permissionMode: 'default' }), 'default'],
    ['here, and be it the same', ALL_EDITS, () => sessionSetAgentModes('s1', { permissionMode: 'plan' }), 'plan'],
    ['on another device', EVERYTHING, () => record('auto'), 'auto'],
    ['by the agent alone', ALL_EDITS, () => record('plan'), 'acceptEdits'],
    ['on another device, a plan in place of all edits', ALL_EDITS, () => record('plan'), 'plan', 'Edit'],
])('a mode that was chosen since the press stays: %s', async (_, reply, happens, after, tool = plan.tool) => {
    // Has to come before the press, so that `default` and not `plan` is the mode known at that
    // moment.
    record('default');
    const answered = answerPermission('s1', 'r1', reply);
    happens();
    const session = storage.getState().sessions.s1!;
    const completedRequests = { r1: { tool, status: 'approved' as const, mode: reply.sent.mode } };
    storage.getState().applySessions([{ ...session, agentState: { completedRequests }, agentStateVersion: 2 }]);
    await answered;
    expect(mode()).toBe(after);
});

it.each([
    ['that phone is quicker', false],
    ['it was in the record before the answer had arrived', true],
])(
    'a plan that is chosen right after an answer holds against a phone that follows the answer: %s',
    async (_, isLate) => {
        const answered = answerPermission('s1', 'r1', EVERYTHING);
        sessionSetAgentModes('s1', { permissionMode: 'plan' });
        if (isLate) {
            // The write of the chosen plan arrives before the decision here. By itself it would no
            // longer hold off the other phone, so `followWithMode` writes `plan` once more.
            record('plan');
            const session = storage.getState().sessions.s1!;
            const completedRequests = { r1: { ...plan, status: 'approved' as const, mode: 'bypassPermissions' } };
            storage.getState().applySessions([{ ...session, agentState: { completedRequests }, agentStateVersion: 2 }]);
            await answered;
            // The agent writes a summary and leaves the mode at `plan`. That must not end the
            // protection of the choice.
            record('plan', { summary: { text: 'Tea' } });
        }
        // The other phone acts on the approval and writes its mode last, which would win if the
        // plan were not held here.
        record('bypassPermissions');
        expect(mode()).toBe('plan');
    },
);

// The record reads `plan` at the press and again after the other phone's choice, so the mode's
// value cannot tell the two apart. What was written with it does: a summary or a model leaves the
// answer in force, while a bare repeat of the mode counts as a new choice.
it.each<[string, () => void, string, (() => void)?]>([
    ['the other phone has chosen the same plan again', () => record('plan'), 'plan'],
    ['the other phone does so right after it', () => {}, 'plan', () => record('plan')],
    ['nobody has written since', () => {}, 'bypassPermissions'],
    [
        'only the agent has written, and no mode',
        () => record('plan', { summary: { text: 'Tea' } }),
        'bypassPermissions',
    ],
    ['only a model was chosen', () => record('plan', { modelMode: 'opus' }), 'bypassPermissions'],
    [
        'only a model was chosen, on a phone that hears of the answer later',
        () => {},
        'bypassPermissions',
        () => record('plan', { modelMode: 'opus' }),
    ],
])('after a line that was lost an answer counts unless %s', async (_, happens, after, happensThen) => {
    const answered = answerPermission('s1', 'r1', EVERYTHING);
    storage.setState({ socketStatus: 'disconnected' });
    happens();
    storage.setState({ socketStatus: 'connected' });
    const session = storage.getState().sessions.s1!;
    const completedRequests = { r1: { ...plan, status: 'approved' as const, mode: 'bypassPermissions' } };
    storage.getState().applySessions([{ ...session, agentState: { completedRequests }, agentStateVersion: 2 }]);
    await answered;
    // The answer has been followed by now. After a cut the mode is set as `following` and not as
    // `chosen`, so a record that comes later can still bring back the other phone's `plan`.
    happensThen?.();
    expect(mode()).toBe(after);
});

// bypassPermissions was sent and acceptEdits is recorded, so the decision is not this answer's
// own. After a cut, such a decision moves the mode only if the news says `isLive`.
it.each([
    ['as it is made', true, 'acceptEdits'],
    ['later, when the same plan may have been chosen again', false, 'plan'],
])('after a line that was lost the decision of somebody else is heard %s', async (_, isLive, after) => {
    const answered = answerPermission('s1', 'r1', EVERYTHING);
    storage.setState({ socketStatus: 'disconnected' });
    storage.setState({ socketStatus: 'connected' });
    decide({ status: 'approved', mode: 'acceptEdits' });
    if (isLive) sentAnswers.hearLive('s1', 'r1');
    await answered;
    expect(mode()).toBe(after);
});

it('a plan that was chosen before "Allow all edits" and written after it, without a line, holds off no edits', async () => {
    record('auto');
    storage.setState({ socketStatus: 'disconnected' });
    sessionSetAgentModes('s1', { permissionMode: 'plan' });
    // At this press `plan` is chosen but unwritten, and the record still says `auto`. The later
    // record raises the version by one and holds that same `plan`, so `isOwnWrite` is true and it
    // does not count as newer than the answer.
    const answered = answerPermission('s1', 'r1', ALL_EDITS);
    storage.setState({ socketStatus: 'connected' });
    record('plan');
    const session = storage.getState().sessions.s1!;
    // With `Edit` the next mode must come from the answer itself, through `own`, and not through
    // the rule for leaving plan mode.
    const completedRequests = { r1: { tool: 'Edit', status: 'approved' as const, mode: 'acceptEdits' } };
    storage.getState().applySessions([{ ...session, agentState: { completedRequests }, agentStateVersion: 2 }]);
    await answered;
    expect(mode()).toBe('acceptEdits');
});

it('an old answer lifts nothing while the agent asks to leave another plan', async () => {
    const answered = answerPermission('s1', 'r1', EVERYTHING);
    // r1 is decided, but r2 still waits to leave plan mode. Moving to bypassPermissions now would
    // lift a plan that is still open.
    decide({ status: 'approved', mode: 'bypassPermissions' }, { requests: { r2: plan } });
    await answered;
    expect(mode()).toBe('plan');
});

it('one answer is under way at a time; one that failed is told of until the request is decided', async () => {
    // Kept outside the promise so that the test decides when the call fails. Until then the second
    // press meets an answer that is under way.
    let fail = (_: Error) => {};
    call.mockReturnValueOnce(new Promise((_, reject) => (fail = reject)) as never);
    const answered = answerPermission('s1', 'r1', EVERYTHING);
    await answerPermission('s1', 'r1', YES);
    expect(call).toHaveBeenCalledTimes(1);
    expect(sentAnswers.of('s1', 'r1')).toEqual({ choice: 'everything', state: 'sending' });

    fail(new Error('The computer did not respond'));
    await expect(answered).rejects.toThrow();
    // A change in the agent state that leaves r1 open is no decision, so the failure has to stay
    // visible.
    hold({ requests: { r1: plan }, controlledByUser: false });
    await settled();
    expect(sentAnswers.of('s1', 'r1')?.state).toBe('failed');

    // The answer had reached the computer after all, and only its confirmation was lost.
    decide({ status: 'approved', mode: 'bypassPermissions' });
    await settled();
    expect([sentAnswers.of('s1', 'r1'), mode()]).toEqual([undefined, 'bypassPermissions']);
});

// The last two cases have no second press. A "Yes" from elsewhere may be newer than the plan, and
// ends it. A recorded bypassPermissions matches the failed answer, which is older than the plan,
// so `followWithMode` writes `plan` again and the other device's write cannot lift it.
it.each<[string, PermissionReply | null, string | undefined, string]>([
    ['"Yes" is pressed here', YES, undefined, 'default'],
    ['the same answer is pressed again', EVERYTHING, 'bypassPermissions', 'bypassPermissions'],
    ['another device says "Yes"', null, undefined, 'default'],
    ['the answer had arrived after all', null, 'bypassPermissions', 'plan'],
])('an answer has failed, "Plan" was chosen, and then %s', async (_, reply, allowed, after) => {
    call.mockRejectedValueOnce(new Error('The agent is busy'));
    await expect(answerPermission('s1', 'r1', EVERYTHING)).rejects.toThrow();
    // Chosen after the failed press but before the second one, so a new answer already knows of
    // this plan and may end it.
    sessionSetAgentModes('s1', { permissionMode: 'plan' });
    record('plan');
    if (reply) void answerPermission('s1', 'r1', reply);
    const session = storage.getState().sessions.s1!;
    const completedRequests = { r1: { ...plan, status: 'approved' as const, mode: allowed } };
    storage.getState().applySessions([{ ...session, agentState: { completedRequests }, agentStateVersion: 2 }]);
    await settled();
    // The other device, and any that follows the answer, writes the mode that was allowed.
    if (!reply) record(allowed ?? 'default');
    expect(mode()).toBe(after);
});

it('a request that asks again under its id is not decided by the earlier decision', async () => {
    const earlier = { status: 'approved', mode: 'bypassPermissions' };
    // r1 has a decision from its first round and is open again at the same time.
    decide(earlier, { requests: { r1: plan } });
    const answered = answerPermission('s1', 'r1', EVERYTHING);
    // The same old decision comes with an unrelated change, which must not settle the new answer.
    decide(earlier, { requests: { r1: plan }, controlledByUser: true });
    await settled();
    expect(mode()).toBe('plan');
    // r1 is no longer open and the decision has a `completedAt`, which tells it from the earlier
    // one.
    decide({ ...earlier, completedAt: 2 });
    await answered;
    expect(mode()).toBe('bypassPermissions');
});

// `calls` includes the first, failed call: 2 means that the answer was sent again, 1 that it was
// not. An undefined state means that a decision was found and the entry is gone.
it.each<[string, () => void, number, 'sending' | 'failed' | undefined]>([
    ['the agent still asks the very same thing', () => hold({ requests: { r1: { ...plan } } }), 2, 'sending'],
    ['it has arrived after all', () => decide({ status: 'approved', mode: 'bypassPermissions' }), 1, undefined],
    ['another phone has refused', () => decide({ status: 'denied' }), 1, undefined],
    [
        'the agent has asked the same thing once more since it was decided',
        () => decide({ status: 'denied' }, { requests: { r1: plan } }),
        1,
        undefined,
    ],
    ['the agent asks something else under that id', () => hold({ requests: { r1: { tool: 'Bash' } } }), 1, 'failed'],
    ['the phone has slept meanwhile', () => vi.setSystemTime(Date.now() + 60_000), 1, 'failed'],
])('an answer that went with the line, as the next line tells: %s', async (_, finds, calls, state) => {
    vi.useFakeTimers();
    call.mockImplementationOnce(async () => {
        // The line drops before the call throws, so the failure counts as a loss of the line and
        // not as a refusal by the computer.
        storage.setState({ socketStatus: 'disconnected' });
        throw new Error('The computer did not respond');
    });
    void answerPermission('s1', 'r1', EVERYTHING).catch(() => {});
    // Ten seconds without a line must bring neither a fetch nor a second try.
    await vi.advanceTimersByTimeAsync(10_000);
    expect([refreshSessionsOnce.mock.calls.length, call.mock.calls.length]).toEqual([0, 1]);
    // The finding is played inside the fetch, because the answer may be repeated only after the
    // sessions have been looked at anew.
    refreshSessionsOnce.mockImplementationOnce(async () => finds());
    storage.setState({ socketStatus: 'connected' });
    await vi.advanceTimersByTimeAsync(3_000);
    expect([call.mock.calls.length, sentAnswers.of('s1', 'r1')?.state]).toEqual([calls, state]);
});

// Nothing could be sent at the press, so `calls` counts from 0. A choice made since then holds the
// answer back if its mode differs: `auto` against bypassPermissions gives 0 calls,
// bypassPermissions against itself gives 1.
it.each<[string, () => void, number, 'sending' | 'failed']>([
    ['the agent still asks the same thing', () => {}, 1, 'sending'],
    [
        'a mode with fewer rights was chosen here',
        () => sessionSetAgentModes('s1', { permissionMode: 'default' }),
        0,
        'failed',
    ],
    ['a mode with fewer rights was chosen on another device', () => record('auto'), 0, 'failed'],
    [
        'the mode of the answer was chosen as well',
        () => sessionSetAgentModes('s1', { permissionMode: 'bypassPermissions' }),
        1,
        'sending',
    ],
    ['the agent asks something else under that id', () => hold({ requests: { r1: { tool: 'Bash' } } }), 0, 'failed'],
    [
        'the first look fails, and the second one shows a mode with fewer rights',
        () => {
            // Queued for the next fetch while this one fails. A failed fetch tells nothing about
            // the mode, so the answer has to wait for the second look.
            refreshSessionsOnce.mockImplementationOnce(async () => record('auto'));
            throw new Error('Refused');
        },
        0,
        'failed',
    ],
])('an answer that was given without a line, as the next line tells: %s', async (_, happens, calls, state) => {
    vi.useFakeTimers();
    storage.setState({ socketStatus: 'disconnected' });
    void answerPermission('s1', 'r1', EVERYTHING).catch(() => {});
    refreshSessionsOnce.mockImplementationOnce(async () => happens());
    storage.setState({ socketStatus: 'connected' });
    await vi.advanceTimersByTimeAsync(1_000);
    expect([call.mock.calls.length, sentAnswers.of('s1', 'r1')?.state]).toEqual([calls, state]);
});

it('a question that was dismissed without a line, and answered since, gets the answer alone', async () => {
    vi.useFakeTimers();
    const form = { questions: [{ id: 'q', header: 'Tea', question: 'Which?', options: [] }] };
    hold({ communications: { c1: { kind: 'form', form } } });
    storage.setState({ socketStatus: 'disconnected' });
    void sessionCancelCommunication('s1', 'c1');
    const send = () => sessionAnswerQuestion('s1', 'c1', {});
    // Goes under the same id, c1, as the waiting dismissal and takes its place, so a single call
    // with the status `answered` is expected.
    void sendAnswer({ sessionId: 's1', requestId: 'c1', choice: 'answers', send });
    storage.setState({ socketStatus: 'connected' });
    await vi.advanceTimersByTimeAsync(1_000);
    expect(call.mock.calls).toEqual([['s1', 'communication', expect.objectContaining({ status: 'answered' })]]);
});

it('an answer without a line has failed after a minute', async () => {
    vi.useFakeTimers();
    storage.setState({ socketStatus: 'disconnected' });
    void answerPermission('s1', 'r1', YES).catch(() => {});
    // The line stays away all this time. Counted from the press, the entry is still `sending` at
    // 59,000 ms and has `failed` at 60,000 ms.
    await vi.advanceTimersByTimeAsync(59_000);
    expect(sentAnswers.of('s1', 'r1')?.state).toBe('sending');
    await vi.advanceTimersByTimeAsync(1_000);
    expect(sentAnswers.of('s1', 'r1')?.state).toBe('failed');
});
