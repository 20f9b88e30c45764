import { test } from 'vitest';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

test('the home shows what the relay holds and follows it', async () => {
    const phone = await startSignedIn();
    await phone.shows("Ada's laptop");
    await local.command('history 20');
    await phone.shows('20 messages');
});

test('a computer is renamed from its page', async () => {
    const phone = await startSignedIn(`/machine/${local.computer.machine.id}`);
    await phone.press('Rename Machine');
    await phone.type('Rename Machine', 'Studio');
    await phone.press('Rename');
    await phone.shows('Studio');
});
