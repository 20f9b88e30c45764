import { expect, test } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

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
            running.push(turn.use(finishedTool('Bash', { command }, 'Done'), { ask: true }));
            await expect.poll(asked).toHaveLength(requests.size + 1);
            requests.set(asked().at(-1)!, command);
        }
        await Promise.all(running);
    });
    await expect.poll(() => requests.size).toBe(9);

    const phone = await startSignedIn(`/session/${session.id}`);
    for (const [id, command] of requests) {
        await expect.poll(() => Math.abs(phone.heightAboveDock(command)), { message: command }).toBeLessThan(1);
        await answers.answerPermission(id, { approved: true });
    }
});
