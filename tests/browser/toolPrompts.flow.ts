/*
 * Plays scenes in which a simulated agent asks for permission or puts questions, answers them on
 * the app's page, and checks what reached the agent's side. `play` starts a scene, waits until
 * something is asked, shows the session, and returns a way to read the answers as the session's
 * seal opened them. Tests compare these with the marked button, the session's mode and the errors
 * that the page reported. Some hold an answer back, cut the connection or answer from elsewhere in
 * between. They all share one page, so `takeFailures` empties its list of errors as it reads.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import type { Session } from '../../dev/computer/session';
import { decide, lookAt } from './support/controls';
import { holdNextAnswer } from './support/refusedAnswer';
import { onSessionScreen, type SessionScreen } from './support/sessionScreen';
import { openStage } from './support/stage';
import { onTranscript, watchLine } from './support/transcriptList';

const stage = await openStage();
const { local } = stage;

let screen: SessionScreen;
beforeAll(async () => {
    screen = onSessionScreen(await stage.openSignedIn());
    await screen.page.getByText("Ada's laptop").first().waitFor();
});
afterAll(() => screen.close());

/**
 * Plays a scene in a new session and shows the session. `answers` returns the calls that reached it, as the phone
 * sealed them.
 */
async function play(scene: string): Promise<{ session: Session; answers(): unknown[] }> {
    // Matches "question ask" and "permission bash", which get a fresh session first, but neither
    // "permission codex" nor "calls chain", which run without this step.
    if (/^(question|permission (?!codex))/.test(scene)) await local.computer.startSession();
    await local.command(scene);
    const session = await local.computer.session();
    // The spy passes each call on and keeps its result. It is set before the screen is shown, so
    // no answer given on that screen can come too early for it.
    const { settledResults } = vi.spyOn(session.record.seal, 'open').mock;
    // Either of the two may be missing, and spreading undefined adds nothing. The result stays
    // empty until the agent has asked for something in one of these ways.
    const asked = () => ({ ...session.record.state.requests, ...session.record.state.communications });
    await expect.poll(asked).not.toEqual({});
    await screen.show(session);
    // Opened messages without an `id` are dropped. The check for null must come first, because
    // `in` throws on null.
    const isAnswer = (opened: object | null) => !!opened && 'id' in opened;
    return { session, answers: () => settledResults.map(({ value }) => value as object).filter(isAnswer) };
}

/**
 * `splice(0)` takes out all errors, also those that the filter then drops. A second call thus
 * returns newer failures alone, and a test that calls this leaves none behind.
 */
const takeFailures = () => screen.errors.splice(0).filter((line) => line.startsWith('Failed to'));
const marked = () => screen.page.getByRole('button', { pressed: true }).allTextContents();
const id = expect.any(String);
const modeOf = async (session: Session) => (await session.record.metadata()).permissionMode;

const ALL_EDITS = 'Yes, allow all edits during this session';
const FOR_TOOL = "Yes, don't ask again for this tool";
const NO = 'No, and provide feedback';

// The last value is the mode the session must reach, and without it the mode is not checked. A
// plain "Yes" to a plan sends no mode, yet the session has to go to 'default'.
it.each<[string, string, object, string?]>([
    ['bash', 'Yes', { approved: true }],
    ['bash', FOR_TOOL, { approved: true, allowTools: ['Bash(git log --oneline -3)'] }],
    ['bash', NO, { approved: false }],
    ['edit', 'Yes', { approved: true }],
    ['edit', ALL_EDITS, { approved: true, mode: 'acceptEdits' }, 'acceptEdits'],
    ['edit', NO, { approved: false }],
    ['plan', 'Yes', { approved: true }, 'default'],
    ['plan', ALL_EDITS, { approved: true, mode: 'acceptEdits' }, 'acceptEdits'],
    [
        'plan',
        'Yes, allow everything during this session',
        { approved: true, mode: 'bypassPermissions' },
        'bypassPermissions',
    ],
    ['plan', NO, { approved: false }],
    ['mcp', 'Yes', { approved: true }],
    ['mcp', FOR_TOOL, { approved: true, allowTools: ['mcp__files__search'] }],
    ['mcp', NO, { approved: false }],
    ['codex', 'Yes', { approved: true, decision: 'approved' }],
    ['codex', "Yes, and don't ask for a session", { approved: true, decision: 'approved_for_session' }],
    ['codex', 'Stop, and explain what to do', { approved: false, decision: 'abort' }],
])('%s: the request is answered with "%s"', async (kind, label, sent, mode) => {
    const { session, answers } = await play(`permission ${kind}`);
    await decide(screen.button(label));
    await expect.poll(marked).toEqual([label]);
    // The strict comparison also fails on a key that is there but undefined, so a plain "Yes" to
    // an edit must carry no `mode` at all. The list has one entry, so the answer was given once.
    expect(answers()).toStrictEqual([{ id, ...sent }]);
    expect(await screen.page.getByTestId('permission-prompt').getByRole('button', { disabled: false }).count()).toBe(0);
    if (mode) await expect.poll(() => modeOf(session)).toBe(mode);
    expect(takeFailures()).toEqual([]);
});

it('one answer is under way at a time, and one that fails changes nothing and can be given again', async () => {
    const { session, answers } = await play('permission plan');
    const refuse = holdNextAnswer(local.testAccount!.account, session);
    await lookAt(screen.button(ALL_EDITS));
    // The second click comes while the first answer is under way. It must send nothing: the two
    // answers counted below are this one, which fails, and the refusal after it.
    await screen.button(ALL_EDITS).dblclick();
    await screen.button(ALL_EDITS).getByTestId('answer-ring').waitFor();
    expect(await screen.button(NO).isDisabled()).toBe(true);
    await screen.picture('tools-answering');
    await refuse();

    await decide(screen.button(NO));
    await expect.poll(marked).toEqual([NO]);
    expect(answers()).toHaveLength(2);
    // The agent goes on planning.
    await expect.poll(() => modeOf(session)).toBe('plan');
    expect(takeFailures()).toEqual([expect.stringContaining('Failed to approve all edits:')]);
});

it.each([
    ['with the answer', { kind: 'callAnswer', answer: 'never' }],
    ['with the word that the answer has arrived', { kind: 'lostAnswer' }],
] as const)('an answer that is given as the line goes reaches the agent once: the line goes %s', async (_, fault) => {
    const { answers } = await play('permission bash');
    const { faults } = local.relay;
    faults.set({ ...fault, at: 'permission', times: 1 });
    await decide(screen.button('Yes'));
    // The list is empty once the fault has been used up, so the answer has met it. The line is
    // dropped only after that; earlier, the answer might not have been under way yet.
    await expect.poll(() => faults.list()).toEqual([]);
    faults.set({ kind: 'connection', at: local.testAccount!.account.id, action: 'dropWithoutRecovery' });
    await screen.text('Thank you, that worked.').waitFor();
    await expect.poll(marked).toEqual(['Yes']);
    // The phone may have to send again after the loss, but the agent's side must have opened just
    // one answer.
    expect(answers()).toStrictEqual([{ id, approved: true }]);
    expect(takeFailures()).toEqual([]);
});

it('a refusal on another phone counts: what is allowed here too late lifts no restriction', async () => {
    const { session } = await play('permission plan');
    const { answers } = session;
    // Bound before the spy is set, so both calls inside the replacement reach the original and not
    // the spy again. The refusal is given first and the phone's approval second, which makes the
    // approval the late one.
    const answerPermission = answers.answerPermission.bind(answers);
    const held = vi.spyOn(answers, 'answerPermission').mockImplementationOnce(async (request, answer) => {
        await answerPermission(request, { approved: false });
        return answerPermission(request, answer);
    });
    await decide(screen.button('Yes, allow everything during this session'));
    await expect.poll(marked).toEqual([NO]);
    await screen.text('All right, I leave it.').waitFor();
    expect(held).toHaveBeenCalledTimes(1);
    // The agent goes on planning.
    await expect.poll(() => modeOf(session)).toBe('plan');
});

it('an answer is on its way until there is a connection, of which the status line tells', async () => {
    const { session } = await play('permission bash');
    const at = local.testAccount!.account.id;
    // New connections are refused before the present one is dropped; the other way round the phone
    // could be back before the refusal holds. `heal` lifts the refusal, and the waiting answer can
    // go out.
    const heal = local.relay.faults.set({ kind: 'connection', at, action: 'refuse' });
    local.relay.faults.set({ kind: 'connection', at, action: 'drop' });
    await decide(screen.button('Yes'));
    const note = screen.text('Sending…');
    await note.waitFor();
    await screen.text('Waiting for a connection…').waitFor();
    await screen.pictures('tools-answer-waits');
    heal();
    await expect.poll(marked).toEqual(['Yes']);
    expect(await note.count()).toBe(0);
    await expect.poll(() => session.working).toBe(false);
});

it.each([
    ['hidden-asks', /"skill": "deploy"/, 1],
    ['chain', 'cat a.txt && rm -r build', 1],
    ['subagent-asks', 'make clean', 1],
    ['two-ask', 'npm run lint', 2],
])('%s shows what it asks, and the agent goes on with the answer', async (kind, words, requests) => {
    const { answers } = await play(`calls ${kind}`);
    await screen.text(words).first().waitFor();
    const open = screen.page.getByRole('button', { name: 'Yes', exact: true, disabled: false });
    await expect.poll(() => open.count()).toBe(requests);
    // An answered request keeps its buttons, so the next one is found by its index: for 'two-ask'
    // the first round takes button 0 and the second takes button 1.
    for (let request = 0; request < requests; request++) await decide(screen.button('Yes').nth(request));
    await screen.text('That was all.').waitFor();
    expect(answers()).toHaveLength(requests);
});

it("a tool's questions are answered with its approval; choices outlast a failure", async () => {
    const { session, answers } = await play('question ask');
    const { page, button, text } = screen;
    await page.getByRole('radio', { name: 'Blue' }).press('Space');
    // One of the two questions still has no choice, and the form cannot be sent until both have
    // one.
    expect(await button('Submit Answer').isDisabled()).toBe(true);
    await page.getByRole('checkbox', { name: 'Large' }).press('Space');
    await page.getByRole('checkbox', { name: 'Small' }).click();
    await screen.picture('tools-question');
    expect(await button('Yes').count()).toBe(0);
    // Showing another session and coming back must not lose the choice, so "Blue" has to be
    // checked again without a tap.
    await screen.show(await local.computer.startSession());
    await screen.show(session);
    await page.getByRole('radio', { name: 'Blue', checked: true }).waitFor();

    const refuse = holdNextAnswer(local.testAccount!.account, session);
    await decide(button('Submit Answer'));
    await text('Sizes: Large, Small').waitFor();
    await text('Sending…').waitFor();
    await refuse();
    await text('Could not send your answer').waitFor();
    await screen.pictures('tools-question-failed');

    await decide(button('Submit Answer'));
    await text(/^Good: /).waitFor();
    await text('Colour: Blue').waitFor();
    expect(await text('Could not send your answer').count()).toBe(0);
    const updatedInput = { answers: { 'Which colour?': 'Blue', 'Which sizes?': 'Large, Small' } };
    // The failed attempt was opened as well, so the last entry is the one that counts. Several
    // choices of one question arrive as a single text, 'Large, Small'.
    expect(answers().at(-1)).toStrictEqual({ id, approved: true, decision: 'approved', updatedInput });
    expect(takeFailures()).toEqual([expect.stringContaining('Failed to submit question answer:')]);
});

it('an answer that waits for a connection is not shown as given if another device was quicker', async () => {
    const session = await local.computer.startSession();
    const options = [{ label: 'Blue' }, { label: 'Red' }];
    const input = { questions: [{ header: 'Colour', question: 'Which colour?', options }] };
    await session.begin(async (turn) => {
        const call = await turn.begin('AskUserQuestion', input);
        // Waits for the answer, but the result given afterwards does not tell what was chosen. The
        // card therefore cannot learn from it that "Red" was the answer.
        await turn.host.answers.askPermission(call.id, { tool: 'AskUserQuestion', arguments: input }, turn.signal);
        await turn.finish(call, { text: 'The user has answered' });
        await turn.say('That was all.');
    });
    const { page, button, text } = screen;
    await screen.show(session);
    await page.getByRole('radio', { name: 'Blue' }).click();
    const at = local.testAccount!.account.id;
    const heal = local.relay.faults.set({ kind: 'connection', at, action: 'refuse' });
    local.relay.faults.set({ kind: 'connection', at, action: 'drop' });
    await text('Waiting for a connection…').waitFor();
    await decide(button('Submit Answer'));
    await text('Colour: Blue').waitFor();
    // The phone is cut off at this point and shows its own "Blue" as waiting. The computer now
    // gets "Red" for the same request, so the phone's answer comes second once the line is healed.
    const [request] = Object.keys(session.record.state.requests ?? {});
    const updatedInput = { answers: { 'Which colour?': 'Red' } };
    await session.answers.answerPermission(request!, { approved: true, updatedInput });
    heal();
    await text('That was all.').waitFor();
    await text('Colour: Blue').waitFor({ state: 'detached' });
});

it('a question that asks anew with other options has no choice yet', async () => {
    const session = await local.computer.startSession();
    const asking = (label: string) => ({
        questions: [
            { header: 'Files', question: 'What about the old ones?', options: [{ label }, { label: 'Ask me' }] },
        ],
    });
    await session.begin(async (turn) => {
        const call = await turn.begin('AskUserQuestion', asking('Keep'));
        // Both requests belong to the same call through `toolUseId`, but have different ids. The
        // second is asked only when the first has its answer.
        for (const [id, label] of [
            [call.id, 'Keep'],
            ['again', 'Delete all'],
        ] as const) {
            const request = { tool: 'AskUserQuestion', arguments: asking(label), toolUseId: call.id };
            await turn.host.answers.askPermission(id, request, turn.signal);
        }
        await turn.finish(call, { text: 'Done' });
    });
    await screen.show(session);
    await screen.page.getByRole('radio', { name: 'Keep' }).click();
    await decide(screen.button('Submit Answer'));
    // "Delete all" stands where "Keep" stood. A choice remembered by call or by position would be
    // checked here without anybody having chosen it.
    await screen.page.getByRole('radio', { name: 'Delete all', checked: false }).waitFor();
    expect(await screen.button('Submit Answer').isDisabled()).toBe(true);
    session.abort();
});

it('in a form that is higher than the screen nothing moves but by hand, and an arrow leads to its end', async () => {
    const { page, button } = screen;
    await page.setViewportSize({ width: 360, height: 640 });
    const session = await local.computer.startSession();
    // Both are replaced inside `begin`, where the turn is known. The turn itself then waits for
    // the form, while the test uses these two to write and ask from outside.
    let say = async (_: string) => {};
    let ask = async () => {};
    await session.begin(async (turn) => {
        say = (words) => turn.say(words);
        ask = async () => void (await turn.use(finishedTool('Bash', { command: 'git push' }, 'Done'), { ask: true }));
        for (let line = 1; line <= 20; line++) await say(`Line ${line}`);
        const questions = ['Fruit', 'Tree', 'Mail'].map((header) => ({
            header,
            question: `Which ${header}?`,
            options: [1, 2, 3, 4].map((option) => ({ label: `${header} ${option}`, description: 'As it was' })),
        }));
        await turn.use(finishedTool('AskUserQuestion', { questions }, 'Done'), { ask: true });
    });
    await screen.show(session);
    await expect.poll(() => button('Submit Answer').isVisible()).toBe(true);
    const { list, scrollTo, offset } = onTranscript(page);
    const choice = page.getByRole('radio', { name: 'Mail 1' });
    await scrollTo(400);
    await scrollTo(180);
    // Starts to watch the line "Mail 1" before anything happens. Choosing, new text and a new
    // request may together move it by no more than 1, which is read from `data-moved` after a
    // rest.
    await list.evaluate(watchLine, 'Mail 1');
    await choice.click();
    await choice.press('Space');
    await say('One more thing.\n\n'.repeat(4));
    void ask().catch(() => {});
    await expect.poll(() => Object.keys(session.record.state.requests ?? {})).toHaveLength(2);
    await page.waitForTimeout(700);
    expect(Number(await list.getAttribute('data-moved'))).toBeLessThanOrEqual(1);

    const place = await offset();
    // On a radio button an arrow key would normally move the choice. Here it must scroll the list
    // by 40 towards older lines, so an offset of 180 becomes 220.
    await choice.press('ArrowUp');
    await expect.poll(offset).toBe(place + 40);
    await scrollTo((await offset()) + 500);
    await button('Scroll to the newest message').click();
    await lookAt(page.getByRole('radio', { name: 'Mail 4' }));
    // "Mail 1" was chosen above, so these two questions are the last ones that need a choice
    // before the form can be sent.
    for (const name of ['Fruit 1', 'Tree 1']) await page.getByRole('radio', { name }).click();
    await decide(button('Submit Answer'));
    // With the form answered, the request for `git push` must come into sight: its "Yes" starts
    // above 500 in a window 640 high, and its command starts below 60.
    await expect.poll(async () => (await button('Yes').boundingBox())?.y).toBeLessThan(500);
    expect((await button('git push').boundingBox())?.y).toBeGreaterThan(60);
    session.abort();
    await page.setViewportSize({ width: 412, height: 915 });
});

it('a question takes no answer before the agent waits for one', async () => {
    const session = await local.computer.startSession();
    void session.play(async (turn) => {
        const questions = [{ header: 'Colour', question: 'Which?', options: [{ label: 'Blue' }] }];
        // Begins the call without asking for an answer, so the card is there while nobody waits
        // for it. The choice is then disabled and the button to submit is missing.
        await turn.begin('AskUserQuestion', { questions });
        await turn.stay();
    });
    await screen.show(session);
    expect(await screen.page.getByRole('radio', { name: 'Blue' }).isDisabled()).toBe(true);
    expect(await screen.button('Submit Answer').count()).toBe(0);
    session.abort();
});

it('a form is answered in its card and keeps its answers', async () => {
    const { answers } = await play('question form');
    await screen.page.getByRole('radio', { name: 'SQLite' }).click();
    await screen.page.getByRole('checkbox', { name: 'Visits' }).click();
    await screen.page.getByRole('checkbox', { name: 'Users' }).click();
    await decide(screen.button('Submit Answer'));
    await screen.text('Thank you, I go on with that.').waitFor();
    await screen.text('Tables: Visits, Users').waitFor();
    // A form's answers are kept under the short names `db` and `tables`, each with a list of
    // options, unlike the joined text that a tool's questions get. They also carry a status
    // instead of an approval.
    const given = { db: { options: ['SQLite'] }, tables: { options: ['Visits', 'Users'] } };
    expect(answers()).toStrictEqual([{ id, kind: 'form', status: 'answered', answers: given }]);
});
