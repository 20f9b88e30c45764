/*
 * Reads screens as the screen reader says them, where an entry is a name, a role and a hint joined
 * by commas. The session tests hold an agent's turn at a permission request or at a promise, read
 * what is said meanwhile, then let the turn go on and read again.
 */
import { expect, test } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

/** What the screen reader says of the newest thing whose words begin like this. */
const saidOf = (said: string[], start: string) => said.findLast((words) => words.startsWith(start));

test('a request says its command, as much as is shown, and its answers say what they are', async () => {
    const session = await local.computer.startSession({ title: 'Look back' });
    const phone = await startSignedIn(`/session/${session.id}`);
    // The second command has 11 + 200 × 12 = 2411 characters, so that the request shows only a
    // part of it and offers the rest.
    const commands = ['git log --oneline -3', `printf '%s'${' one-of-many'.repeat(200)}`];
    const ended = session.begin(async (turn) => {
        for (const command of commands) await turn.use(finishedTool('Bash', { command }, 'Done'), { ask: true });
    });
    await phone.shows('git log', 'Yes');
    expect(phone.said()).toEqual(expect.arrayContaining(['git log --oneline -3, button', 'Yes, button']));

    const [first] = Object.keys(session.record.state.requests ?? {});
    await session.answers.answerPermission(first!, { approved: true });
    await phone.shows('one-of-many', 'Show the whole command');
    expect(saidOf(phone.said(), 'printf')).toMatch(/^printf '%s'(\sone-of-many)+, Show the whole command, button$/);
    // The turn awaits each command, so the second request comes only after the first is answered.
    // The answered one has left the state by then, which makes the new request the first key.
    const [second] = Object.keys(session.record.state.requests ?? {});
    await session.answers.answerPermission(second!, { approved: true });
    await ended;
    // A view without a label that was called "busy" keeps that name when busy turns false, because
    // the played screen reader falls back to the earlier name.
    await expect.poll(() => phone.said().join()).not.toContain('busy');
});

test('at home a session is called by its name, at work and after, and says that it waits', async () => {
    const session = await local.computer.startSession({ title: 'Round the total' });
    const phone = await startSignedIn();
    await phone.shows('Round the total');
    const row = () => saidOf(phone.said(), 'Round the total');
    // Made before the turn begins, because the phone may hear of the turn before its work starts.
    let finish = () => {};
    const finished = new Promise<void>((resolve) => {
        finish = resolve;
    });
    const ended = session.begin(async (turn) => {
        // Keeps the turn at work with nothing asked, so that the row can be read as Running first.
        await finished;
        await turn.use(session.toolbox.run('git push', 'Send'), { ask: true });
    });
    // Running follows the role, so it is the hint. The words "permission required" below precede
    // the role and belong to the name.
    await expect.poll(row).toMatch(/, button, Running$/);
    expect(phone.faults()).toEqual([]);
    finish();
    await expect.poll(row).toMatch(/permission required, button$/);
    const [request] = Object.keys(session.record.state.requests ?? {});
    await session.answers.answerPermission(request!, { approved: true });
    await ended;
    await expect.poll(row).not.toMatch(/Running|required/);
    expect(phone.faults()).toEqual([]);
});

test('each switch of the settings is called by what it switches', async () => {
    const phone = await startSignedIn('/settings/appearance');
    await phone.shows('Compact Tool Calls');
    expect(phone.said()).toContain('Compact Tool Calls, switch');
});
