/*
 * Runs a simulated computer through its working day without pauses and checks what the agents
 * leave in their transcripts. The first test reads the sessions as the day left them; the later
 * ones play further turns in them, so it has to come first. The last test moves the same computer
 * to other accounts.
 */
import { afterAll, expect, it } from 'vitest';
import { startLocal } from '../startLocal';
import { replyTo } from './agent/reply';
import { workday } from './scenes/session/workday';
import { Repository } from './scratch/repository';
import { openTestAccount } from './testAccount';

const local = await startLocal({ testAccount: true, tempo: 0, onJoined: (computer) => workday.run(computer, []) });
afterAll(() => local.close());

it('a computer that joins brings three finished sessions, one at work and one that asks', () => {
    const sessions = [...local.computer.sessions.values()];
    expect(sessions.map(({ harness, working }) => [harness, working])).toEqual([
        ['kez', false],
        ['claude', false],
        ['claude', false],
        ['claude', true],
        ['codex', true],
    ]);
});

it('agents name their files below the folder of their session, although that is a link', async () => {
    for (const { path, record } of local.computer.sessions.values()) {
        // Finds absolute paths to the cart and login files and their tests. The lookahead leaves
        // the closing quote out of the match. A session that names none passes with an empty list.
        const named =
            JSON.stringify(await record.readTranscript()).match(/\/[^"]+\/(cart|login)(\.test)?\.ts(?=")/g) ?? [];
        expect(named.filter((file) => !file.startsWith(`${path}/src/`))).toEqual([]);
    }
});

it.each([
    ['Show me the diff', '+    return cents / 100;'],
    ["Where is the discount'; touch x?", 'src/cart.ts'],
    ['Commit it', 'Committed.'],
])('the agent makes sense of "%s"', async (text, answer) => {
    const session = await local.computer.session();
    // Nobody answers requests here, so a turn that asked would never end.
    session.mode = 'yolo';
    await session.play(replyTo(session, { id: 'm', text, files: 0, meta: {} }));
    // Looks only at the last records, because earlier turns in the session may hold the same
    // words.
    expect(JSON.stringify((await session.record.readTranscript()).slice(-4))).toContain(answer);
});

it.each(['help', 'help all'])('%s fits a terminal', async (line) => {
    const lines = (await local.command(line)).split('\n');
    expect(lines.filter(({ length }) => length > 100)).toEqual([]);
});

it('each account that the computer joins finds the shop as it was', async () => {
    // Two accounts, so that the second one joins after a commit and a push under the first.
    for (const name of ['bob', 'eve']) {
        const { account, keys } = await openTestAccount(local.relay, name);
        await local.computer.join(account, keys);
        const cart = await local.computer.session();
        expect(JSON.stringify(await cart.record.readTranscript())).not.toContain('was not found');
        cart.mode = 'yolo';
        await cart.play(replyTo(cart, { id: 'm', text: 'Commit it', files: 0, meta: {} }));
        expect(JSON.stringify((await cart.record.readTranscript()).slice(-4))).toContain('Committed.');
        await new Repository(local.computer.scratch, cart.path).git('push', '--quiet');
    }
});
