/*
 * Checks that the app gets along with session data in layouts of Kez other than its own, and with
 * request states it does not know. One phone and one computer serve all tests, and the layout is
 * set on the computer before its machine and sessions are made. The test acts as the user on the
 * screen and then compares what the session has received and recorded.
 */
import { expect, it } from 'vitest';
import { KEZ_LAYOUTS } from '../../dev/computer/records/kezLayouts';
import { decide } from './support/controls';
import { onSessionScreen, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage();
const { computer } = local;
const screen = onSessionScreen(await openSignedIn('/new'));
const { page, button, text } = screen;
const radio = (name: string | RegExp) => page.getByRole('radio', { name }).first();

it.each(['older', 'newer'] as const)('a Kez %s than the app does a whole task', async (age) => {
    // Has to come before the command, so that the machine and the session that follow are made in
    // this layout.
    computer.kezLayout = KEZ_LAYOUTS[age];
    await local.command('machine kez');
    await page.goto(`${app.url}/new`);
    await button("Ada's laptop").waitFor();
    await button(/^Agent: /).click();
    await radio('jorvi').click();
    await page.getByPlaceholder(/^Ask /).fill('Add a note about tea');
    await button('Send').click();
    await page.waitForURL('**/session/*');
    await text('That is done: "Add a note about tea".').waitFor();
    // The sessions come in the order in which they were started, so the last one is the one just
    // sent from the form.
    const session = [...computer.sessions.values()].at(-1)!;
    expect(session.harness).toBe('kez');

    // Although the state holds a decision and a goal of unknown kinds, requests still reach the user.
    await session.record.updateState((state) => {
        // This goal is laid out in a way the app does not know. Reading it must not keep the app
        // from showing the request that follows.
        const goal = { status: 'active', source: 'kez', wish: 'Tea' };
        Object.assign(state, {
            agentGoalStatus: goal,
            completedRequests: { old: { tool: 'shell', status: 'expired' } },
        });
    });
    await local.command('permission edit');
    await decide(button('Yes'));
    await text('Thank you, that worked.').waitFor();
    await screen.pictures(`kez-layout-${age}`);

    // The chosen mode outlasts a message that waits, and the end of the app.
    void session.play((turn) => turn.stay());
    await button(/PERMISSION MODE/).tap();
    await radio(/^Read only/).tap();
    await screen.send('Look around');
    // The first task is one message and "Look around" the second. The reload comes only when both
    // have arrived, so it cannot swallow one.
    await expect.poll(() => receivedBy(session)).toHaveLength(2);
    await page.reload();
    await screen.field.waitFor();
    await screen.send('And here');
    // The first message was sent before the mode was chosen and keeps "auto". The last one was
    // sent after the reload, so its mode must have been remembered.
    await expect
        .poll(async () => (await receivedBy(session)).map(({ meta }) => meta.permissionMode))
        .toEqual(['auto', 'read-only', 'read-only']);
    session.abort();
    // The metadata must keep the fields that only the newer layout has, although the app has
    // written to it meanwhile. For the older one the spread of false adds nothing.
    await expect
        .poll(() => session.record.metadata())
        .toMatchObject({
            ...(age === 'newer' && { startedBy: 'schedule', mcpServers: [{ tools: 3 }] }),
            draft: null,
            lastMode: { permissionMode: 'read-only' },
        });

    expect(screen.errors).toEqual([]);
    // The search for files is checked only with the older layout.
    if (age === 'newer') return;
    // Without a shell there is no git, but the files can be searched.
    await page.goto(`${app.url}/session/${session.id}/files`);
    await page
        .getByRole('button', { name: /package\.json|a\.txt/ })
        .first()
        .waitFor();
    await screen.pictures(`kez-layout-${age}-files`);
});

it('a question that was settled in an unknown way takes no answer any more', async () => {
    const session = await computer.startSession();
    await screen.show(session);
    await local.command('question ask');
    await button('Submit Answer').waitFor();
    // Moves every open request to the completed ones under its own id, with a status the app does
    // not know. Both lists change in one update, so the app never sees a request in both or in
    // neither.
    await session.record.updateState((state) => {
        const settled = Object.entries(state.requests ?? {}).map(([id, request]) => [
            id,
            { ...request, status: 'expired' },
        ]);
        Object.assign(state, { requests: {}, completedRequests: Object.fromEntries(settled) });
    });
    await button('Submit Answer').waitFor({ state: 'detached' });
    // The question itself stays readable; only the means to answer it are gone.
    await text('Which colour?').waitFor();
    await screen.pictures('question-settled');
});
