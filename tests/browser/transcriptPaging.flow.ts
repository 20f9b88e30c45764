/*
 * Pages a long transcript back to its oldest lines in a browser and checks that lines come without
 * gaps, that loading pauses after some pages, and that a failed page can be asked for again. The
 * three tests share one page and one `ration`, which limits and counts the older pages, so each
 * test sets `allowed` before it shows its session, and resets `served` where the count must start
 * afresh. An offset of 0 is the newest end, and larger offsets lead to older lines. Numbered lines
 * make a gap visible from the text alone.
 */
import { expect, it } from 'vitest';
import { onSessionScreen } from './support/sessionScreen';
import { openStage } from './support/stage';
import { onTranscript, rationOlderPages, userRecord } from './support/transcriptList';

const { local, openSignedIn } = await openStage({ seed: 21 });
const { computer } = local;
const screen = onSessionScreen(await openSignedIn());
const { page, button, text } = screen;
const { inSight, offset, scrollTo, frames } = onTranscript(page);
const ration = await rationOlderPages(page);
await page.getByText("Ada's laptop").first().waitFor();

/** A session with that many numbered lines, counted from 1. Every tenth line is the user's. */
async function sessionOf(length: number) {
    const session = await computer.startSession({ title: `${length} lines` });
    const records = Array.from({ length }, (_, index) =>
        index % 10 === 0 ? userRecord(`Line ${index + 1}`) : session.dialect.text('turn', `Line ${index + 1}`),
    );
    await session.record.append(records.flat(), { silent: true });
    return session;
}

const numbersInSight = async () => (await inSight()).map((row) => Number(row.replace('Line ', '')));

it('opens at the newest line, and the wheel leads back through 450 messages without a gap', async () => {
    ration.allowed = Number.POSITIVE_INFINITY;
    await screen.show(await sessionOf(450));
    await expect.poll(async () => (await inSight()).at(-1)).toBe('Line 450');

    await page.mouse.move(200, 400);
    for (let oldest = (await numbersInSight())[0]!; oldest > 1; ) {
        let lines: number[] = [];
        await expect
            .poll(
                async () => {
                    // Turns the wheel again only if the list had nothing more to show.
                    if ((await numbersInSight())[0] === oldest) await page.mouse.wheel(0, -700);
                    await frames();
                    // Kept outside the poll, so that the checks below judge the very reading that
                    // ended it and not a later one.
                    lines = await numbersInSight();
                    return lines[0];
                },
                { interval: 20 },
            )
            .toBeLessThan(oldest);
        // If the first line in sight is 412, the next ones must be 413, 414 and so on.
        expect(lines).toEqual(lines.map((_, index) => lines[0]! + index));
        expect(lines.length).toBeGreaterThan(5);
        oldest = lines[0]!;
    }

    await button('Scroll to the newest message').click();
    await expect.poll(offset).toBe(0);
    await expect.poll(async () => (await inSight()).at(-1)).toBe('Line 450');
    expect(await button('Scroll to the newest message').count()).toBe(0);
    expect(screen.errors).toEqual([]);
});

it('stops by itself among 1,500 hidden records, and goes on when asked', async () => {
    Object.assign(ration, { allowed: Number.POSITIVE_INFINITY, served: 0 });
    await local.command('hidden 1500');
    await screen.show(await computer.session());
    await text('The newest text').waitFor();
    await button('Load more').waitFor();
    await screen.picture('transcript-load-more');
    // Five pages that the list asked for, and up to five that the engine has fetched by itself: none if each of its turns
    // came while the list was loading.
    expect(ration.served).toBeGreaterThanOrEqual(5);
    expect(ration.served).toBeLessThanOrEqual(10);

    // The button comes back after every five pages.
    for (let presses = 0; (await text('Old text 50').count()) === 0; presses++) {
        // Two presses may be needed, but a third round fails here before it presses.
        expect(presses).toBeLessThan(2);
        const { served } = ration;
        await button('Load more').click();
        // With 5 pages served it waits for 10. With 12 it waits for 15 and not 17, so it never
        // waits for more than 15 in total.
        await expect.poll(() => ration.served).toBeGreaterThanOrEqual(Math.min(served + 5, 15));
        await text('Old text 50').or(button('Load more')).waitFor();
    }
});

it('offers Retry when a page fails, and keeps the lines where they are when it comes', async () => {
    Object.assign(ration, { allowed: 0, served: 0 });
    await screen.show(await sessionOf(150));
    await text('Line 150').waitFor();
    await expect
        .poll(async () => {
            await scrollTo(1_000_000);
            return (await inSight())[0];
        })
        .toBe('Line 51');
    await button('Retry').waitFor();
    // The list still measures the rows that have come into sight, which moves its end.
    let before = await text('Line 51').boundingBox();
    for (let still = 0; still < 10; still++) {
        await scrollTo(1_000_000);
        const now = await text('Line 51').boundingBox();
        // After a move the loop's increment makes the count 1, so the place must then hold for
        // nine more readings.
        if (now?.y !== before?.y) still = 0;
        before = now;
    }
    await screen.picture('transcript-retry');

    ration.allowed = 1;
    await button('Retry').click();
    await text('Line 50').waitFor();
    // Compares the whole box, so neither the place nor the size of the line may change.
    expect(await text('Line 51').boundingBox()).toEqual(before);
    expect(await button('Retry').count()).toBe(0);
});
