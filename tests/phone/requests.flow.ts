/*
 * Checks that the transcript stands at the oldest open request and moves on to the next once that
 * one is answered. Each test first fills a session and leaves its turn running with open requests,
 * then starts a phone and answers from the session's side, not by a press. A row counts as reached
 * when it is less than one point from the dock.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

/**
 * Counting from 10 gives each name two digits, so that none is the beginning of another: rows are
 * found by a part of their text, and "part 1" would also match "part 10".
 */
const numbered = (name: string, count: number) => Array.from({ length: count }, (_, at) => `${name} ${at + 10}`);

test('a session opens at the answers of its first request, and each answer leads to the next ones', async () => {
    const session = await local.computer.startSession();
    const { answers, dialect, record } = session;
    await record.append(numbered('Remark', 40).flatMap((words) => dialect.text('turn', words)));
    const asked = () => Object.keys(record.state.requests ?? {});
    const requests = new Map<string, string>();
    await session.begin(async (turn) => {
        const running: Promise<unknown>[] = [turn.stay()];
        for (const command of numbered('git push origin part', 9)) {
            // The promise is collected and not awaited, because the answer comes only after the
            // phone has started.
            running.push(turn.use(finishedTool('Bash', { command }, 'Done'), { ask: true }));
            // Asking one at a time makes the newest id belong to this command. The map then keeps
            // the order of asking, which is the order of the answers below.
            await expect.poll(asked).toHaveLength(requests.size + 1);
            requests.set(asked().at(-1)!, command);
        }
        await Promise.all(running);
    });
    await expect.poll(() => requests.size).toBe(9);

    const phone = await startSignedIn(`/session/${session.id}`);
    for (const [id, command] of requests) {
        // A row that is not drawn yet gives NaN, which fails the comparison, so the poll goes on.
        await expect.poll(() => Math.abs(phone.heightAboveDock(command)), { message: command }).toBeLessThan(1);
        await answers.answerPermission(id, { approved: true });
    }
});

test('an answer leads to the next request also while the agent writes ten lines a second', async () => {
    const session = await local.computer.startSession();
    const { answers, dialect, record } = session;
    const say = (words: string) => record.append(dialect.text('turn', words));
    const asked = () => Object.keys(record.state.requests ?? {});
    for (const words of numbered('Remark', 40)) await say(words);
    await session.begin(async (turn) => {
        const ask = (command: string) => turn.use(finishedTool('Bash', { command }, 'Done'), { ask: true });
        const first = ask('git push origin first');
        await expect.poll(asked).toHaveLength(1);
        // These 40 notes lie between the two requests, so the list has a long way to go after the
        // first answer.
        for (const words of numbered('Note', 40)) await say(words);
        await Promise.all([turn.stay(), first, ask('git push origin second')]);
    });
    await expect.poll(asked).toHaveLength(2);
    const phone = await startSignedIn(`/session/${session.id}`);
    const isAt = (command: string) => Math.abs(phone.heightAboveDock(command)) < 1;
    await expect.poll(() => isAt('git push origin first')).toBe(true);

    await answers.answerPermission(asked()[0]!, { approved: true });
    // A busy machine needs more lines than a phone.
    for (let line = 0; line < 150 && !isAt('git push origin second'); line++) {
        // Each pass takes at least 100 ms, while a smooth movement takes 250 ms and ends early if
        // the list's anchor moves. The list must therefore arrive although new lines keep coming
        // in on its way.
        await Promise.all([say(`Line ${line}`), wait(100)]);
    }
    expect(isAt('git push origin second')).toBe(true);
});
