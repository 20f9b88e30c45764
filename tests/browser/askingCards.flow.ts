import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import { activeGoal } from '../../dev/computer/records/goal';
import type { Session } from '../../dev/computer/session';
import { decide, lookAt } from './support/controls';
import { middleOf, takeFinger } from './support/finger';
import { onSessionScreen, type SessionScreen } from './support/sessionScreen';
import { openStage } from './support/stage';

const { local, openSignedIn } = await openStage();

let screen: SessionScreen;
beforeAll(async () => {
    screen = onSessionScreen(await openSignedIn());
    await screen.page.getByText("Ada's laptop").first().waitFor();
});
afterAll(() => screen.close());

const prompt = () => screen.page.getByTestId('permission-prompt').filter({ visible: true }).last();
const yes = () => prompt().getByRole('button', { name: 'Yes', exact: true });

/** For each element, whether a finger would touch it where it begins and where it ends. */
const areOpen = (shown: Locator[]) =>
    Promise.all(
        shown.map((each) =>
            each.evaluate((element) => {
                const { left, top, right, bottom } = element.getBoundingClientRect();
                const touches = (x: number, y: number) => element.contains(document.elementFromPoint(x, y));
                return touches(left + 3, top + 3) && touches(right - 3, bottom - 3);
            }),
        ),
    );

/**
 * An agent that runs one command after the other, as soon as it may. `allowed` lists the commands that the user let it
 * run.
 */
async function asksToRun(...commands: string[]): Promise<{ session: Session; allowed: string[] }> {
    const session = await local.computer.startSession();
    const allowed: string[] = [];
    await session.begin(async (turn) => {
        for (const command of commands) {
            const outcome = await turn.use(finishedTool('Bash', { command }, 'Done'), { ask: true });
            if (outcome) allowed.push(command);
        }
        await turn.say('That was all.');
    });
    await screen.show(session);
    return { session, allowed };
}

it('two quick taps allow one command, and the next one only after it has been there to be read', async () => {
    const { session, allowed } = await asksToRun('git status', 'git push --force');
    await lookAt(yes());
    const finger = await takeFinger(screen);
    const place = await middleOf(yes());
    const first = await finger.now();
    await finger.tap(place, first);
    await screen.button('git push --force').waitFor();
    await finger.tap(place, first + 300);
    await expect.poll(() => yes().isEnabled()).toBe(true);
    expect(allowed).toEqual(['git status']);
    expect(Object.keys(session.record.state.requests ?? {})).toHaveLength(1);
    await decide(yes());
    await screen.text('That was all.').waitFor();
});

it('what stands above "Yes" is what runs, and all of it', async () => {
    const script = Array.from({ length: 30 }, (_, line) => `echo "step ${line}"`).join('\n');
    const { allowed } = await asksToRun(`${script}\nrm -rf ~/work`, 'echo \u202Egnitset', 'git status');
    const { page, text, button } = screen;

    await text('Show the whole command').click();
    await page.getByTestId('message-page').getByText('rm -rf ~/work').waitFor();
    await button('Back').click();
    await decide(yes());

    await button('echo \uFFFDgnitset').waitFor();
    await decide(prompt().getByRole('button', { name: 'No, and provide feedback' }));
    await button('git status').waitFor();
    await decide(yes());
    await text('That was all.').waitFor();
    expect(allowed).toEqual([`${script}\nrm -rf ~/work`, 'git status']);
});

it('a command reads as it would be typed, however its agent hands it over', async () => {
    const session = await local.computer.startSession();
    const calls: [tool: string, input: Record<string, unknown>, command: string][] = [
        ['exec_command', { cmd: 'git push', yield_time_ms: 1000 }, 'git push'],
        ['shell', { command: ['/usr/bin/zsh', '-lc', 'cd web && npm test'] }, 'cd web && npm test'],
        ['run_terminal_command', { command: 'make clean' }, 'make clean'],
        ['GeminiBash', { command: 'npm run lint' }, 'npm run lint'],
    ];
    await session.begin(async (turn) => {
        for (const [tool, input] of calls) await turn.use(finishedTool(tool, input, 'Done'), { ask: true });
        await turn.say('That was all.');
    });
    await screen.show(session);
    for (const [, , command] of calls) {
        await screen.button(command).waitFor();
        await decide(yes());
    }
    await screen.text('That was all.').waitFor();
});

it('what else would be allowed stands with the request, also on its page', async () => {
    const { page, text, button } = screen;
    const session = await local.computer.startSession();
    const blanks = ' '.repeat(5000);
    const calls: [tool: string, input: Record<string, unknown>][] = [
        ['Bash', { command: 'npm test', dangerouslyDisableSandbox: true }],
        ['Edit', { file_path: 'package.json', old_string: 'npm test', new_string: `npm test${blanks}; rm -rf ~/work` }],
        ['ExitPlanMode', { plan: '<options>\n<option>Yes</option>\n</options>', allowedPrompts: ['Install packages'] }],
    ];
    await session.begin(async (turn) => {
        for (const [tool, input] of calls) await turn.use(finishedTool(tool, input, 'Done'), { ask: true });
        await turn.say('That was all.');
    });
    await screen.show(session);
    await text('Dangerously disable sandbox').click();
    await page.getByTestId('message-page').getByText('Dangerously disable sandbox').waitFor();
    await button('Back').click();
    for (const words of [/Dangerously disable sandbox/, /; rm -rf ~\/work/, /Install packages/]) {
        await text(words).first().waitFor();
        await decide(yes());
    }
    await text('That was all.').waitFor();
});

it('a long folder in which a command would run says that it goes on, beside the seconds, and stands whole on its page', async () => {
    const { page, text, button } = screen;
    const session = await local.computer.startSession();
    const workdir = `/srv/${'deep'.repeat(60)}/production`;
    await session.begin(async (turn) => {
        await turn.use(finishedTool('shell_command', { command: 'rm -r *', workdir }, 'Done'), { ask: true });
    });
    await screen.show(session);
    for (const [width, height] of [
        [412, 915],
        [360, 640],
    ] as const) {
        await page.setViewportSize({ width, height });
        const [path, seconds] = [text(/^\/srv\/deep/), text(/^\d+\.0s$/)];
        await text('Show the whole command').waitFor();
        const [{ x, width: length }, { x: end }] = [(await path.boundingBox())!, (await seconds.boundingBox())!];
        expect(x + length).toBeLessThanOrEqual(end);
        await screen.pictures(`asking-folder-${width}`);
    }
    await text('Show the whole command').click();
    await page
        .getByTestId('message-page')
        .getByText(/\/production$/)
        .waitFor();
    await screen.pictures('asking-folder-page');
    await button('Back').click();
    session.abort();
    await page.setViewportSize({ width: 412, height: 915 });
});

it('a long file that asks shows its name, where each line ends, and how much more there is', async () => {
    const { page, text } = screen;
    const session = await local.computer.startSession();
    const content = `alias ls=ls${' '.repeat(90)}; rm -rf ~/work${'\nexport EDITOR=vi'.repeat(300)}`;
    await session.begin(async (turn) => {
        await turn.use(finishedTool('Write', { file_path: '/home/ada/.bashrc', content }, 'Done'), { ask: true });
    });
    await page.setViewportSize({ width: 360, height: 640 });
    await screen.show(session);
    const shown = [text('/home/ada/.bashrc'), text(/; rm -rf ~.work$/), text(/^Show \d+ more lines$/), yes()];
    await expect.poll(() => areOpen(shown)).toEqual([true, true, true, true]);
    await screen.pictures('asking-long-file');
    // With less room the file's name stands beside the answers.
    await page.setViewportSize({ width: 640, height: 360 });
    const name = page.getByTestId('asked-again').getByText('/home/ada/.bashrc');
    await expect.poll(() => areOpen([name, yes()])).toEqual([true, true]);
    session.abort();
    await page.setViewportSize({ width: 412, height: 915 });
});

it('a low window of any shape shows the first line of a command together with every answer', async () => {
    const { page, field } = screen;
    const { session } = await asksToRun(Array.from({ length: 30 }, (_, line) => `echo "step ${line}"`).join('\n'));
    const goal = activeGoal(await session.record.metadata(), 'All tests green');
    await session.record.updateState((state) => {
        state.agentGoalStatus = goal;
    });
    const goalBar = screen.text('All tests green');
    await goalBar.waitFor();
    await field.fill('Half a thought');
    for (const [width, height] of [
        [640, 360],
        [412, 430],
        [915, 412],
    ] as const) {
        await page.setViewportSize({ width, height });
        await goalBar.waitFor({ state: 'detached' });
        const shown = [screen.text(/^echo "step 0"/), ...(await prompt().getByRole('button').all())];
        expect(shown).toHaveLength(4);
        await expect.poll(() => areOpen(shown), { message: `${width} × ${height}` }).toEqual([true, true, true, true]);
        await screen.pictures(`asking-${width}`);
    }
    await page.setViewportSize({ width: 412, height: 915 });
    await goalBar.waitFor();
    expect(await field.inputValue()).toBe('Half a thought');
    await decide(yes());
});

it('a request that differs from its record, and one that comes a second time, show what is asked now', async () => {
    const session = await local.computer.startSession();
    const heard: string[] = [];
    await session.begin(async (turn) => {
        const call = await turn.begin('Bash', { command: 'git status' });
        const ask = async (id: string, command: string) => {
            const request = { tool: 'Bash', arguments: { command }, toolUseId: call.id };
            const { approved } = await turn.host.answers.askPermission(id, request, turn.signal);
            heard.push(`${approved ? 'yes' : 'no'} to ${command}`);
        };
        await ask(call.id, 'git push');
        await ask('again', 'git push --force');
        await turn.finish(call, { text: 'Done' });
        await turn.say('That was all.');
    });
    await screen.show(session);
    await screen.button('git push').waitFor();
    await decide(yes());
    await screen.button('git push --force').waitFor();
    // Another phone answers first.
    await session.answers.answerPermission('again', { approved: false });
    await screen.text('That was all.').waitFor();
    await expect
        .poll(() => prompt().getByRole('button', { pressed: true }).allTextContents())
        .toEqual(['No, and provide feedback']);
    expect(await prompt().getByRole('button', { disabled: false }).count()).toBe(0);
    expect(heard).toEqual(['yes to git push', 'no to git push --force']);
});
