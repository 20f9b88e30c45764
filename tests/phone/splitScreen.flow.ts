/*
 * Checks that no view is pushed down by the window's own place on the screen. The same check runs
 * on a list, under an open dialog and after the window has become wide.
 */
import { expect, test } from 'vitest';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

test('in the lower half of a split screen everything begins at the top of the window', async () => {
    const windowTop = 430;
    const phone = await startSignedIn('/settings', { windowTop });
    const expectRoom = () => {
        // A distance counted from the screen's top would include the 430, as 430 + 50 = 480 does.
        // Values that are no numbers become NaN and are passed over.
        const distances = ['top', 'paddingTop', 'marginTop'].flatMap(phone.given);
        expect(distances.filter((distance) => Number(distance) >= windowTop)).toEqual([]);
    };
    await phone.shows("Ada's laptop", 'Allow auto-start');
    expectRoom();
    phone.open(`/machine/${local.computer.machine.id}`);
    await phone.press('Rename Machine');
    await phone.shows('Cancel');
    expectRoom();
    phone.resize(800, 430);
    await expect.poll(phone.labels).toContain('Zen mode');
    expectRoom();
});
