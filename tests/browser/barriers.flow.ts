import { expect, it, onTestFinished } from 'vitest';
import { furnish, inSight, ROUTES, visit } from './everyScreen';
import { TABLET } from './phone';
import { findBarriers } from './screenReader';
import { openStage } from './stage';

const { local, openSignedIn } = await openStage();
const screens = await furnish(local);
/** The first is for developers, the second takes its words from a message that is held. */
const LEFT_OUT = ['/gallery', '/text-selection'];

it.each([
    // So small that whatever can scroll does.
    ['a small phone', { width: 360, height: 640 }],
    ['a tablet', TABLET],
])('no screen of %s shuts out a screen reader or a keyboard', { timeout: 240_000 }, async (_, size) => {
    const { page, close } = await openSignedIn('/', { size });
    onTestFinished(close);
    await inSight(page, 'Round the cart total').waitFor();
    const seen: string[] = [];
    for (const { name, path, reach, shows } of screens) {
        await visit(page, path);
        await reach?.(page);
        await inSight(page, shows).waitFor();
        expect.soft(await findBarriers(page), name).toEqual([]);
        seen.push(new URL(page.url()).pathname);
    }
    const isSeen = (route: string) =>
        seen.some((path) => new RegExp(`^${route.replace(/\[\w+\]/g, '[^/]+')}$`).test(path));
    expect(ROUTES.filter((route) => !isSeen(route)).sort()).toEqual(LEFT_OUT);
});
