/*
 * Checks that a line stays in its place on the screen while the transcript changes around it, and
 * that wheel, finger and keys lead away from the newest end and back. The tests put `watchLine` on
 * a line, let things happen, and then read from `data-moved` how far it went. The long walk draws
 * its steps from a seeded generator. Page, `session` and the state of the steps are shared: the
 * second test uses the keyboard step again, and the last one returns to the session that the first
 * one filled, so the order of the tests matters.
 */
import type { CDPSession } from 'playwright-core';
import { expect, it } from 'vitest';
import { seededRandom } from '@/utils/seededRandom';
import type { ToolCall, TranscriptRecord } from '../../dev/computer/agent/dialect';
import { PAGE } from '../../dev/computer/scenes/transcript/historyWriter';
import { onSessionScreen } from './support/sessionScreen';
import { openStage } from './support/stage';
import { onTranscript, rationOlderPages, userRecord, watchLine } from './support/transcriptList';

/**
 * The seed decides the plan and the contents of the steps, and it stands in the test's name, so
 * that a failed walk can be run again with the same one.
 */
const SEED = Number(process.env.OMBRIX_SEED ?? 1);
const STEPS = 120;
const OLDER_PAGES = 8;
const HELD = 'The line that is being read';

const { local, openSignedIn } = await openStage({ seed: 22 });
await local.command('setting groupToolCalls true');
const screen = onSessionScreen(await openSignedIn());
const { page, text, button, play } = screen;
const { list, offset, height, scrollTo, frames, inSight } = onTranscript(page);
const ration = await rationOlderPages(page);
await page.getByText("Ada's laptop").first().waitFor();

const session = await local.computer.startSession({ harness: 'claude', title: 'Hold the line' });
const { dialect, record } = session;
const random = seededRandom(SEED);
/**
 * The turn that new records of the agent belong to. A step that adds a user's message replaces it,
 * so that what the agent does next belongs to a new turn.
 */
let turn = 'turn0';

const say = (words: string) => dialect.text(turn, words);
const paragraphs = (count: number) => Array.from({ length: count }, (_, at) => `Paragraph ${at + 1}`).join('\n\n');
function read(within?: ToolCall): TranscriptRecord[] {
    // The call and its outcome are made from the same object, because the outcome has to carry the
    // id of the call. `within` puts the read inside a task.
    const call = { id: dialect.callId(), name: 'Read', input: { file_path: 'README.md' }, within };
    return [...dialect.toolCall(turn, call), ...dialect.toolOutcome(turn, call, { text: '# App' })];
}
/**
 * Fills a page up with records that show nothing. With so few rows in each page, the person stays near the oldest line
 * while one page after the other arrives.
 */
function fillPage(records: TranscriptRecord[]): TranscriptRecord[] {
    const nothing = { role: 'agent', content: { type: 'output', data: { type: 'system' } } } as const;
    // The padding comes first, so the records that show something are the newest of their page.
    // One record gets PAGE - 1 fillers. More than PAGE records would get none, and would shift the
    // borders of the pages in the history.
    return [...Array.from({ length: PAGE - records.length }, () => nothing), ...records];
}

/**
 * The task that the `card` step adds reads to. It is null once a message has come, and the next
 * `card` step then begins another.
 */
let task: ToolCall | null = null;
function beginTask(): TranscriptRecord[] {
    const id = dialect.callId();
    task = { id, name: 'Task', input: { description: 'Search the code', prompt: `Search ${id}` } };
    return dialect.toolCall(turn, task);
}

/** Returns when this has made the list longer or shorter. */
async function changing(happening: () => Promise<unknown>): Promise<void> {
    // Noted before `happening` runs, so that a change during it counts too. If the height ends up
    // the same, the poll runs out and the test fails.
    const before = await height();
    await happening();
    await expect.poll(height, { interval: 10 }).not.toBe(before);
}

let hasKeyboard = false;
let isGroupOpen = false;

const steps = {
    message: () =>
        changing(() => {
            task = null;
            const kind = random();
            // 0.7 gives a finished read, 0.4 a text of 1 to 12 paragraphs, and 0.1 goes on to the
            // user's message below. The second number is drawn only for a text.
            if (kind > 0.15) return record.append(kind > 0.6 ? read() : say(paragraphs(1 + Math.floor(random() * 12))));
            // The turn before this message folds.
            turn = dialect.callId();
            return record.append([userRecord('And the next thing')]);
        }),
    async card() {
        // `beginTask` sets `task` before its record is appended, so there is a task for the next
        // line. The read itself is not wrapped in `changing`, so this step does not require that
        // it alters the height.
        if (!task) await changing(() => record.append(beginTask()));
        await record.append(read(task!));
    },
    async keyboard() {
        const fieldPlace = async () => (await screen.field.boundingBox())?.y;
        const before = await fieldPlace();
        hasKeyboard = !hasKeyboard;
        await (hasKeyboard ? play('showKeyboard', 320) : play('hideKeyboard'));
        // The step ends once the message field has moved, which shows that the keyboard has
        // reached the layout.
        await expect.poll(fieldPlace, { interval: 10 }).not.toBe(before);
    },
    group: () =>
        changing(() => {
            isGroupOpen = !isGroupOpen;
            // A dispatched event reaches the button wherever it is. A real click would first
            // scroll it into view and so move the line that is being watched.
            return button('Worked 7s').dispatchEvent('click');
        }),
    /** The person looks at another screen, with or without news meanwhile. */
    async otherScreen() {
        const { pathname } = new URL(page.url());
        await page.getByText('Hold the line').filter({ visible: true }).click();
        await page.waitForURL('**/info');
        if (random() > 0.3) {
            // `task` is left as it is, so a later `card` step may still add to a task that began
            // before this turn.
            turn = dialect.callId();
            await record.append([userRecord(`And meanwhile ${turn}`), ...say(paragraphs(9))]);
        }
        await page.goBack();
        await page.waitForURL(`**${pathname}`);
        await list.waitFor();
    },
    async olderPage() {
        // Once all older pages have come, the step adds a message instead, so that it still
        // changes something.
        if (ration.served === OLDER_PAGES) return steps.message();
        if (isGroupOpen) await steps.group();
        await button('Retry').waitFor({ state: 'attached' });
        await changing(() => {
            // Allowed only once the height is noted, because the engine also asks for pages by itself now and then.
            ration.allowed += 1;
            // The engine may have used the new allowance first, and then there is no button left
            // to press.
            return screen.pressIfThere('Retry');
        });
    },
};

it(`the line that a person reads stays in its place through ${STEPS} steps (seed ${SEED})`, {
    timeout: 180_000,
}, async () => {
    const began = Date.now() - 3_600_000;
    // Eight older pages with one visible line each, and then the newest page. That one holds a
    // finished turn that can fold, the held line with a long answer below it, and an open task at
    // the end.
    const history = [
        ...Array.from({ length: OLDER_PAGES }, (_, at) => fillPage([userRecord(`Older ${at + 1}`)])).flat(),
        ...fillPage([
            ...[userRecord('Look around'), ...read(), ...read(), ...read(), ...say('Nothing odd'), userRecord(HELD)],
            ...say(paragraphs(11)),
            userRecord('Search the code'),
            ...beginTask(),
        ]),
    ];
    // The times begin an hour ago and go on by 1.2 seconds a record, so the record at index 10 is
    // 12 seconds after the first.
    await record.append(history, { silent: true, createdAt: (index) => began + index * 1_200 });
    record.setActivity(true, true);
    await screen.show(session);
    await text(HELD).waitFor();
    // The history has already begun a task, so this goes straight to the read, and that first read
    // has to change the height.
    await changing(steps.card);
    await button('Retry').waitFor({ state: 'attached' });
    await scrollTo(210);
    await expect.poll(inSight).toContain(HELD);
    expect(await offset()).toBe(210);
    // Begins after the scroll, whose own movement would otherwise count.
    await list.evaluate(watchLine, HELD);

    // These come first, while the card is still near enough to be drawn.
    const plan: (keyof typeof steps)[] = ['card', 'keyboard', 'card', 'card', 'keyboard', 'card'];
    const names = Object.keys(steps) as typeof plan;
    // Six steps are fixed and 114 are drawn from the six names: 0.5 gives index 3, which is
    // `group`. The whole plan is drawn before the first step runs, and the steps then take their
    // own numbers from the same generator.
    while (plan.length < STEPS) plan.push(names[Math.floor(random() * names.length)]!);
    for (const [index, name] of plan.entries()) {
        await steps[name]();
        await frames();
        expect(Number(await list.getAttribute('data-moved')), `step ${index}: ${name}`).toBeLessThanOrEqual(1);
    }
    // The walk must have brought all eight older pages. 114 draws among six names give about 19
    // for `olderPage`, but a much smaller STEPS could leave too few.
    expect(ration.served).toBe(OLDER_PAGES);
});

/**
 * In all these ways the person stays so near the newest end that somebody who comes back would be taken along to it.
 */
const ways: Record<string, (hand: CDPSession) => Promise<unknown>> = {
    // Thirty turns of 5 make 150 pixels. The finger below goes just as far in the same number of
    // moves, and the fling goes 60 before it lifts.
    async wheel() {
        await page.mouse.move(200, 400);
        for (let turn = 0; turn < 30; turn++) {
            await page.mouse.wheel(0, -5);
            await frames();
        }
    },
    finger: (hand) => pull(hand, 30, 5),
    /** The finger lifts while it is still moving. */
    fling: (hand) => pull(hand, 4, 15),
};

async function pull(hand: CDPSession, moves: number, step: number): Promise<void> {
    // Called without heights, it sends an empty list of points, which is how the protocol wants
    // the end of a touch. The finger moves down the screen, and that brings older lines into
    // sight.
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...heights: number[]) =>
        hand.send('Input.dispatchTouchEvent', { type, touchPoints: heights.map((y) => ({ x: 200, y })) });
    await touch('touchStart', 300);
    for (let move = 1; move <= moves; move++) {
        await touch('touchMove', 300 + move * step);
        await frames();
    }
    await touch('touchEnd');
}

it('in small steps one gets away from the newest end while an agent writes, and stays there', async () => {
    const writer = await local.computer.startSession({ harness: 'claude', title: 'Write on' });
    let count = 0;
    const write = () => writer.record.append(writer.dialect.text('turn', `Remark ${++count}`));
    while (count < 30) await write();
    writer.record.setActivity(true, true);
    await screen.show(writer);
    await text('Remark 30').waitFor();
    const hand = await page.context().newCDPSession(page);
    for (const [name, move] of Object.entries(ways)) {
        await scrollTo(0);
        const writing = setInterval(write, 60);
        await move(hand);
        clearInterval(writing);
        // The interval does not wait for its writes. This one is awaited, so at least one remark
        // comes after the movement has ended.
        await write();
        await frames();
        expect(await offset(), name).toBeGreaterThan(16);
        // A remark that is in sight now, wherever the movement has led. The pattern has to match
        // the whole row, so that the watch gets the exact text of one line.
        const line = (await inSight()).find((row) => /^Remark \d+$/.test(row))!;
        await list.evaluate(watchLine, line);
        for (let more = 0; more < 5; more++) await changing(write);
        await frames();
        expect(Number(await list.getAttribute('data-moved')), `${name}: ${line}`).toBeLessThanOrEqual(1);
    }

    await list.evaluate((view) => {
        view.scrollTop = view.scrollHeight;
    });
    await frames();
    await list.evaluate(watchLine, 'Remark 3');
    // An even number of changes, so the keyboard ends as it was.
    for (let change = 0; change < 4; change++) await steps.keyboard();
    await frames();
    expect(Number(await list.getAttribute('data-moved')), 'near the oldest end').toBeLessThanOrEqual(1);
});

it('a key leads as far while an agent writes', async () => {
    const writer = await local.computer.startSession({ harness: 'claude', title: 'Page by page' });
    const write = () => writer.record.append(writer.dialect.text('turn', paragraphs(3)));
    for (let count = 0; count < 60; count++) await write();
    writer.record.setActivity(true, true);
    await screen.show(writer);
    await expect.poll(height).toBeGreaterThan(5_000);
    await list.focus();
    for (const start of [0, 1_000]) {
        // The remark comes at once, 60 ms or 150 ms after the key, and so meets the scrolling that
        // the key began at different moments.
        for (const after of [0, 60, 150]) {
            // The list may still be scrolling from the last time.
            const standing = () => scrollTo(start).then(offset);
            await expect.poll(standing).toBe(start);
            await changing(async () => {
                await page.keyboard.press('PageUp');
                await page.waitForTimeout(after);
                await write();
            });
            // From 1,000 the list has to get beyond 1,800, so a scroll that the new text cuts
            // short fails.
            await expect.poll(offset, { message: `from ${start}, ${after} ms` }).toBeGreaterThan(start + 800);
        }
    }
});

it('a key leads there also with another one held, and to the newest end whatever comes on the way', async () => {
    const writer = await local.computer.startSession({ harness: 'claude', title: 'To the end' });
    const write = (count: number) => writer.record.append(writer.dialect.text('turn', paragraphs(count)));
    for (let count = 0; count < 60; count++) await write(3);
    writer.record.setActivity(true, true);
    await screen.show(writer);
    await expect.poll(height).toBeGreaterThan(5_000);
    await list.focus();
    // The largest offset that the list can have, which is its oldest end.
    const end = await list.evaluate((view) => view.scrollHeight - view.clientHeight);
    // If 800 pixels of the list are visible, this is 720: from 2,000, Shift+Space must then lead
    // to 2,720 and Alt+ArrowDown to 1,280.
    const page90 = await list.evaluate((view) => 0.9 * view.clientHeight);
    for (const [keys, place] of [
        ['Shift+Space', 2_000 + page90],
        ['Alt+ArrowUp', 2_000 + page90],
        ['Alt+ArrowDown', 2_000 - page90],
        ['Control+Home', end],
        ['Control+End', 0],
    ] as const) {
        await scrollTo(2_000);
        await page.keyboard.press(keys);
        await expect.poll(async () => Math.abs((await offset()) - place), { message: keys }).toBeLessThan(2);
    }

    await scrollTo(100);
    await changing(async () => {
        // From 100 one page down reaches the newest end. The twelve paragraphs that arrive on the
        // way push that end further off, and the list still has to get to 0.
        await page.keyboard.press('PageDown');
        await write(12);
    });
    await expect.poll(offset).toBe(0);
});

it('whoever asks the system for less motion is at the newest end at once', async () => {
    await page.emulateMedia({ reducedMotion: 'reduce' });
    await scrollTo(1_000);
    const arrow = await button('Scroll to the newest message').elementHandle();
    // Click and readings run inside the page, so no frame is missed between them. The set keeps
    // different places in the order they were seen, so the result below allows no place between
    // 1,000 and 0 during 60 frames.
    const seen = await list.evaluate(async (view, pressed) => {
        (pressed as HTMLElement).click();
        const places = new Set([view.scrollTop]);
        for (let frame = 0; frame < 60; frame++) {
            await new Promise(requestAnimationFrame);
            places.add(view.scrollTop);
        }
        return [...places];
    }, arrow);
    expect(seen).toEqual([1_000, 0]);
    // The page is shared, so the setting has to be taken back for the next test.
    await page.emulateMedia({ reducedMotion: null });
});

it('whoever comes back to near the newest end follows what comes, however long and however fast', async () => {
    await play('hideKeyboard');
    await screen.show(session);
    await scrollTo(900);
    // First away and then back to near the end, because it is the coming back that makes the list
    // follow again.
    await scrollTo(190);
    // The texts grow from 3 to 30 paragraphs, and the next one is sent without waiting until the
    // last is drawn.
    for (let count = 1; count <= 10; count++) await record.append(say(`${paragraphs(count * 3)}\n\nEnd ${count}`));
    await expect.poll(async () => (await inSight()).at(-1)).toMatch(/End 10$/);
    await expect.poll(offset).toBe(0);
});
