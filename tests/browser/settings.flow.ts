/*
 * Drives the settings screens of one signed-in phone against a relay and a computer that all tests
 * here share. The tests start from the settings list, and the hook after each test brings the
 * phone back there if it is not. A change made on the phone is mostly checked from another side:
 * in the account's settings as the computer reads them, on a second phone, or after a reload.
 * Nothing resets those settings between tests, so a choice that a test does not undo still holds
 * in the next one.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import { openDeadPairing } from '../../dev/computer/pairing';
import { readSettings } from '../../dev/computer/scenes/account/setting';
import { openSession } from './support/sessionScreen';
import { onSettings } from './support/settingsScreens';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage({ seed: 19 });
const { faults } = local.relay;
await local.command('session waiting');
const phone = onSettings(await openSignedIn());
const { page, press, row, text, toggle, choice, answer, told, back } = phone;
await press('Settings');

/**
 * Reads anew from the computer's side on each call, so polling it shows when a change made on the
 * phone has got through.
 */
const shared = () => readSettings(local.computer);

afterEach(async ({ task }) => {
    // A fault set without a number of times, such as the 403 for usage, would otherwise last into
    // the next test.
    faults.clear();
    // The path alone is not enough, because a failed test can leave a dialog open over the right
    // page. A test that passed and went back itself is spared the reload.
    const isAstray = task.result?.state === 'fail' || new URL(page.url()).pathname !== '/settings';
    if (isAstray) await page.goto(`${app.url}/settings`);
});

it('the list pairs a computer, names the build, and hides developer mode behind ten quick presses', async () => {
    await page.getByRole('img', { name: 'Ombrix' }).waitFor();
    expect(await phone.unnamed()).toEqual([]);
    expect(await row('Version').innerText()).toMatch(
        /Commit \d{4}-\d\d-\d\d \d\d:\d\d UTC \/ \w{7}\s+[\d.]+ \/ runtime/,
    );

    const pair = async (link: string) => {
        await press('Enter URL manually');
        // The second pairing below succeeds only if the blanks around the link are tolerated.
        await page.getByPlaceholder('jorvi://terminal?...').fill(` ${link} `);
        await answer('Authenticate');
    };
    // The user may copy an older code, from higher up in the terminal.
    await pair(await openDeadPairing(local.computer));
    await row('Connecting...').waitFor();
    await told('your computer may use another server than this app.');
    // The same row is used again after the failure, so a dead code must not block a good one.
    await pair(await local.pairingLink());
    await told('Terminal connected successfully');

    // All presses in one go, because a busy machine would make pauses between them.
    const pressVersion = (times: number) =>
        row('Version').evaluate((element, count) => {
            for (let done = 0; done < count; done++) (element as HTMLElement).click();
        }, times);
    // Nine presses, a pause and nine more must do nothing: if the pause did not end the count, the
    // tenth press would fall into the second series and open a dialog.
    await pressVersion(9);
    await page.waitForTimeout(2_200);
    await pressVersion(9);
    expect(await phone.dialog.count()).toBe(0);
    // These follow the last nine without a pause, which makes eleven. The tenth turns the mode on,
    // and the eleventh must not turn it off again.
    await pressVersion(2);
    await told('Developer mode enabled');
    expect(await page.evaluate(() => localStorage.getItem('account/local-settings'))).toContain(
        '"devModeEnabled":true',
    );
    await pressVersion(10);
    await told('Developer mode disabled');
});

it('the background connection follows its switch, on whichever device that is turned', async () => {
    const isRunning = async () =>
        ((await phone.play('playForegroundService')) as { notification: unknown }).notification !== null;
    await expect.poll(isRunning).toBe(true);
    await toggle('Keep connection in background').click();
    await expect.poll(isRunning).toBe(false);
    await expect.poll(shared).toMatchObject({ keepAliveInBackground: false });
    // Now the setting changes on the computer, and the phone has to follow without being touched.
    await local.command('setting keepAliveInBackground true');
    await expect.poll(isRunning).toBe(true);

    await phone.play('playSystemPages', { lacksPages: true });
    await press('Ignore battery optimizations');
    await press('Allow auto-start');
    // toMatchObject also compares the length of an array, so two presses must have made exactly
    // these two requests, in this order.
    expect(await phone.play('playSystemPages')).toMatchObject({
        requests: [
            { action: 'IGNORE_BATTERY_OPTIMIZATION_SETTINGS' },
            { action: 'APPLICATION_DETAILS_SETTINGS', data: 'package:app.ombrix.android' },
        ],
    });
    // A page that the phone lacks is passed over quietly, with neither a dialog nor an error.
    expect([await phone.dialog.count(), phone.errors]).toEqual([0, []]);
});

it('GitHub is connected in the browser, and the relay can have nothing but a web page opened', async () => {
    const params = `${local.relay.url}/v1/connect/github/params`;
    // The browser answers in the relay's place, with a link into the app instead of a web address.
    // The header is needed because app and relay have different origins: without it the browser
    // would withhold the answer, and the app would never get to judge the link.
    await page.route(params, (route) =>
        route.fulfill({ json: { url: 'jorvi://terminal?key' }, headers: { 'access-control-allow-origin': '*' } }),
    );
    await press('GitHub Connect your');
    await told('An unknown error occurred');
    // Still one page, so the link was refused and not opened.
    expect(phone.context.pages()).toHaveLength(1);
    await page.unroute(params);

    // The wait begins before the press, since the new page could otherwise appear before anybody
    // listens for it.
    const opening = phone.context.waitForEvent('page');
    await press('GitHub Connect your');
    const consent = await opening;
    await consent.getByRole('button', { name: 'Connect to Ombrix' }).click();
    await consent.getByText('Connected.').waitFor();
    await consent.close();
    await press('GitHub Connected as @ada');
    await answer('Disconnect');
    await row('GitHub Connect your').waitFor();

    await press('Claude Code Connect account');
    await text('jorvi connect claude').waitFor();
    await back();
});

it('what is chosen under Appearance shows on another phone, and in its list of sessions', async () => {
    const other = onSettings(await openSignedIn());
    await press('Appearance');
    await press('Grouping');
    await row('Grouping Flat List').waitFor();
    // Each of these choices makes the other phone draw its list of sessions anew.
    const drawn = () => other.page.locator('svg').evaluateAll((all) => all.map((svg) => svg.outerHTML).join());
    // The second phone stays on its home screen, and its icons must be there before they can be
    // compared.
    await other.page.locator('svg').first().waitFor();
    // The computer's heading goes once the flat list has arrived. Without this wait, that late
    // redraw could pass for the effect of the first choice below.
    await other.text("Ada's laptop").waitFor({ state: 'detached' });
    // Takes the markup of all icons before the act and waits until it differs, so it proves that
    // something was redrawn but not what.
    const changesTheHome = async (act: () => Promise<void>) => {
        const before = await drawn();
        await act();
        await expect.poll(drawn).not.toBe(before);
    };
    await press('User Bubble Color');
    expect(await phone.checkedChoices()).toEqual([expect.stringContaining('Blue')]);
    expect(await phone.unnamed()).toEqual([]);
    await press('Avatar Style');
    // Both lists consist of choices, so the colours must be gone before a choice is looked for
    // among the avatar styles.
    await choice('Blue').waitFor({ state: 'detached' });
    await changesTheHome(() => choice('Gradient').click());
    await choice('Gradient').waitFor({ state: 'detached' });
    await changesTheHome(() => toggle('Black & White Avatars').click());
    await changesTheHome(() => toggle('Show Harness Icons in Session List').click());
    await press('User Bubble Color');
    await choice('Rose').click();

    await other.press('Settings');
    await other.press('Appearance');
    await other.page.getByRole('button', { name: /^User Bubble Color.*Rose$/ }).waitFor();
    // The other direction: the second phone turns the switch, and the first one has to show it.
    await other.toggle('File Diffs Sidebar').click();
    await expect.poll(() => toggle('File Diffs Sidebar').isChecked()).toBe(true);
    expect(await shared()).toMatchObject({ fileDiffsSidebar: true });
    await other.close();
    // With the press at the start of the test, these two complete a round: flat list, by project,
    // by computer. Naming the full label in the second press makes it wait until the first has
    // taken effect.
    await press('Grouping');
    await press('Grouping Group by Project');
    await row('Grouping Group by computer').waitFor();
    await back();
});

it('each switch for sessions changes one that is open on another phone', async () => {
    const session = await local.computer.startSession({ title: 'Looks' });
    // The session needs something for each switch to act on: a user's bubble for the colour, an
    // edit for the tool switches, and closing words after it.
    await session.record.append([{ role: 'user', content: { type: 'text', text: 'Mend it' }, meta: {} }]);
    await session.play(async (turn) => {
        await turn.use(finishedTool('Edit', { file_path: 'a.txt', old_string: 'old', new_string: 'mended' }, 'done'));
        await turn.say('All is well');
    });
    await local.command('limits 10');
    const open = await openSession({ openSignedIn }, session);
    const bubbleColors = () =>
        open.text('Mend it').evaluate((words) => {
            const colors: string[] = [];
            // The colour may sit on any element around the words, so the walk collects the
            // backgrounds up to the root. A change in one of them changes the joined string.
            for (let view: Element | null = words; view; view = view.parentElement) {
                colors.push(getComputedStyle(view).backgroundColor);
            }
            return colors.join();
        });
    // Only a difference is asked for, not a direction, so it does not matter whether a switch
    // starts on or off. The look has to be taken before the click, or a fast change would be
    // missed.
    const follows = async (title: string, look: () => Promise<unknown>) => {
        const before = await look();
        await toggle(title).click();
        await expect.poll(look, { message: title }).not.toEqual(before);
    };
    // Returns a function rather than a number, so that each poll counts again.
    const counted = (words: string | RegExp) => () => open.text(words).count();
    // The edit must be drawn first, or its late arrival would count as the effect of a switch.
    await open.text('mended').waitFor();
    await press('Appearance');

    const before = await bubbleColors();
    await press('User Bubble Color');
    await choice('Green').click();
    await expect.poll(bubbleColors).not.toBe(before);
    await follows('Show Usage Status', counted(/42%/));
    // The same limit seen from its other end: 42% used leaves 58%.
    await follows('Show Quota Remaining', counted(/58%/));
    await follows('Show Harness Icon in Session Header', () => open.page.locator('svg:visible').count());
    // Matches a text whose only word character is 1, which is a line number standing alone. The
    // edit is still drawn in full here, as compacting comes afterwards.
    await follows('Show Line Numbers in Tool Views', counted(/^\W*1\W*$/));
    await follows('Compact Tool Calls', counted('mended'));
    await follows('Group Tool Calls', counted(/^Worked/));
    await open.close();
    await back();
});

it('a default of an agent arrives with its next new session', async () => {
    await press('Agents');
    await row("Ada's laptop").waitFor();
    expect(await row('Clear Overrides').isDisabled()).toBe(true);
    await press('Permission Default (Auto)');
    await choice('Plan').click();
    await press('Model Default (Opus 5)');
    // The list of modes has to close before the model is picked, because both offer their entries
    // as choices.
    await choice('Plan').waitFor({ state: 'detached' });
    await choice('Sonnet 5').click();
    expect(await phone.checkedChoices()).toEqual([expect.stringContaining('Sonnet 5')]);
    expect(await phone.unnamed()).toEqual([]);

    await press('Model Default (GPT-5.6 Sol)');
    await choice('Custom model…').click();
    await page.getByPlaceholder('model-id').fill('  my-model ');
    await answer('Save');
    // The pattern begins with the name itself, so the blanks typed around it must have been cut
    // off.
    await expect.poll(phone.checkedChoices).toEqual([expect.stringMatching(/^my-model\s+custom model/)]);
    // Takes the custom model back. The exact comparison that follows then allows an entry for
    // claude only, with nothing left over from the other agent.
    await choice('Use code default').last().click();
    await expect
        .poll(async () => (await shared()).agentDefaultOverrides)
        .toEqual({ claude: { permissionMode: 'plan', modelMode: 'claude-sonnet-5' } });

    await page.goto(app.url);
    await press('Start a voice session on this computer');
    await page.waitForURL(/\/session\/[^/]+$/);
    // The new session's id is the last part of the path, and with it the computer's own record of
    // the session is found.
    const started = local.computer.sessions.get(new URL(page.url()).pathname.split('/').at(-1)!);
    expect(await started?.record.metadata()).toMatchObject({ permissionMode: 'plan', modelMode: 'claude-sonnet-5' });

    await page.goto(`${app.url}/settings/agents`);
    await press('Clear Overrides');
    await row('Model Default (Opus 5)').waitFor();
    // An override list that is missing and one that is empty both count as cleared.
    await expect.poll(async () => (await shared()).agentDefaultOverrides ?? {}).toEqual({});
});

it('usage shows the last 30 of 31 days and 5 of 7 models, and says when it cannot be had', async () => {
    // count() does not wait, so without this line the zero below would also hold for a list not
    // yet drawn.
    await row('Agents').waitFor();
    expect(await row('Usage').count()).toBe(0);
    await local.command('setting experiments true');
    // One answer that succeeds but holds no usage at all: the screen must show a cost of zero and
    // leave out the models.
    faults.set({ kind: 'status', at: '/v1/usage/query', status: 200, text: '{}', times: 1 });
    await press('Usage');
    await text('$0.0000').waitFor();
    expect(await text('By Model').count()).toBe(0);

    await local.command('usage 31');
    await choice('Last 30 days').click();
    const bars = (name: RegExp) => page.getByRole('img', { name });
    await expect.poll(() => bars(/^(\w{3} \d+|12 AM): [\d.]+[MK]?$/).count()).toBe(30);
    // Model names begin with a small letter, which tells their bars from those of the days, such
    // as "May 3: 1.2K".
    const models = bars(/^[a-z][\w.-]+: [\d,]+$/);
    const tokens = await models.allInnerTexts();
    expect(tokens).toHaveLength(5);
    expect(await phone.unnamed()).toEqual([]);
    await choice('Cost').click();
    await expect.poll(() => bars(/: \$\d+\.\d\d$/).count()).toBe(30);
    // Choosing the cost changes the bars of the days, while the models go on counting tokens.
    expect(await models.allInnerTexts()).toEqual(tokens);

    // Set without a number of times, so that a repeated request fails too. The hook clears it.
    faults.set({ kind: 'status', at: '/v1/usage/query', status: 403 });
    await choice('Today').click();
    await text('Failed to load usage data').waitFor();
    await back();
});

it("the computer's speech engine and key are set and cleared, and each refusal is told", async () => {
    // Listening starts before a key is typed, so that the check further down covers both times.
    const logged: string[] = [];
    page.on('console', (message) => logged.push(message.text()));
    const typeKey = async () => {
        await page.getByPlaceholder('Paste your key').fill(' sk-very-secret ');
        await answer('OK');
    };
    const chooseEngine = async (name: string) => {
        await press('Playback engine');
        await answer(name);
    };
    await press('Voice Assistant');
    await chooseEngine('Cloud (Doubao)');
    await press("Cloud key The key isn't set up yet Not configured");
    await typeKey();
    await press('Cloud key Configured');
    await answer('Clear key');
    // The button in the first dialog and the one that confirms share a name. Waiting for the
    // question keeps the second press from hitting the first dialog.
    await phone.dialog.getByText('Clear cloud key?').waitFor();
    await answer('Clear key');
    await text('Not configured').waitFor();
    expect(await phone.unnamed()).toEqual([]);

    await local.command('config env');
    await press('Cloud key');
    await typeKey();
    await told('An environment variable on your computer takes priority');
    await text('Environment variable on your computer is in effect').waitFor();
    // The middle of the key is searched for, so it would be found with or without the blanks
    // around it.
    expect(logged.join() + (await page.evaluate(() => JSON.stringify(localStorage)))).not.toContain('very-secret');

    const { config } = local.computer;
    for (const [code, notice] of [
        ['AGENT_BUSY', 'Your computer is busy'],
        ['CONFIG_INVALID', 'The change was not accepted'],
        ['INTERNAL', 'Failed to save'],
    ] as const) {
        // Each refusal holds for one call only, so the next round meets its own code.
        vi.spyOn(config, 'change').mockReturnValueOnce({ executed: false, code });
        await chooseEngine('On-device');
        await told(notice);
    }
    // After three refused changes to On-device, the row must still show the engine that is really
    // in use.
    await row('Playback engine Cloud (Doubao)').waitFor();

    await local.command('computer offline');
    await text('Your computer is offline').waitFor();
    await local.command('config broken');
    // Set while the computer is offline, so that the first reading after its return gets the
    // misshapen answer. The press then reads again and meets the broken configuration, which is a
    // different state on the screen.
    faults.set({ kind: 'callAnswer', at: 'config-get', answer: 'wrongShape', times: 1 });
    await local.command('computer online');
    await press('Failed to load settings');
    await row('Cloud key Currently unavailable').waitFor();
    await local.command('computer without-config');
    await text('Please configure on your computer').waitFor();
    // The computer is shared, so it gets its full abilities back for the tests that follow.
    await local.command('computer complete');

    await press('Voice command confirmation');
    await told('Auto-send enabled');
    await toggle('Auto-play voice summaries').click();
    await expect.poll(shared).toMatchObject({ voiceTranscriptConfirm: 'auto_trusted', voiceResultAutoplay: false });
    await back();
});

it('theme and language outlast the restart', async () => {
    const titleColor = () =>
        text('Current Language')
            .first()
            .evaluate((title) => getComputedStyle(title).color);
    await press('Appearance');
    await press('Appearance Match system settings');
    await press('Appearance Always use light theme');
    // White text stands for the dark theme: the two presses went from the system's theme to light
    // and from light to dark.
    await expect.poll(titleColor).toBe('rgb(255, 255, 255)');

    await press('Current Language Automatic (English)');
    await choice('Automatic').click();
    await choice('Polski').click();
    await answer('Cancel');
    expect(await phone.checkedChoices()).toEqual([expect.stringContaining('Automatic')]);
    await choice('Polski').click();
    // The restart may log its language before the press has returned, so the wait is set up first.
    const restarted = page.waitForEvent('console', (message) => message.text().includes('Final language: pl'));
    await answer('OK');
    await restarted;
    await expect.poll(shared).toMatchObject({ preferredLanguage: 'pl' });

    await page.goto(`${app.url}/settings/language`);
    await expect.poll(phone.checkedChoices).toEqual([expect.stringContaining('Polski')]);
    expect(await text('Polski').evaluate((title) => getComputedStyle(title).color)).toBe('rgb(255, 255, 255)');
    // The labels are in Polish now, so the automatic choice is found by its place, and the button
    // that confirms by being last.
    await page.getByRole('radio').first().click();
    const again = page.waitForEvent('console', (message) => message.text().includes('Final language: en'));
    await phone.dialog.getByRole('button').last().click();
    await again;
    // Automatic is stored as an explicit null. A missing value would fail here.
    await expect.poll(async () => (await shared()).preferredLanguage).toBeNull();
});
