import { expect, test } from 'vitest';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

async function openAnswer() {
    const session = await local.computer.startSession();
    const tell = (words: string) => session.record.append(session.dialect.text('turn', words));
    await tell(Array.from({ length: 60 }, (_, at) => `Paragraph ${at + 1}.`).join('\n\n'));
    const phone = await startSignedIn(`/session/${session.id}`);
    await phone.shows('Paragraph 1.', 'Paragraph 60.');
    return { phone, tell };
}

test('a finger on a text leaves the transcript where it is, and a wheel scrolls it up', async () => {
    const { phone } = await openAnswer();
    const before = phone.heightAboveDock('Paragraph 60.');
    phone.focus('Paragraph 60.');
    await phone.rest();
    expect(phone.heightAboveDock('Paragraph 60.')).toBe(before);

    phone.wheelUp('Paragraph 60.');
    await phone.rest();
    expect(phone.heightAboveDock('Paragraph 60.')).toBeLessThan(before);
});

test('whoever swipes the app away, and comes back, sees what the agent writes', async () => {
    const { phone, tell } = await openAnswer();
    phone.drag('Paragraph 60.', 10);
    for (const app_state of ['background', 'active']) phone.emit('appStateDidChange', { app_state });
    for (const words of ['Still at it', 'All is well']) {
        await tell(words);
        await phone.shows(words);
    }
    expect(phone.heightAboveDock('All is well')).toBe(0);
});
