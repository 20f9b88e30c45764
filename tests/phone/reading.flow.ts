/*
 * Checks where a transcript stands on the played phone after a touch, a wheel, a swipe home and a
 * press. The tests share one local computer, but each starts its own session and phone. They
 * compare the row's top less the scroll offset: at 0 the row stands at the dock, below 0 the list
 * has scrolled past it.
 */
import { expect, test } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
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
    // The played scroll view moves a focused text into sight unless scrollsChildToFocus is false,
    // and throws if the text cannot be selected.
    phone.focus('Paragraph 60.');
    await phone.rest();
    expect(phone.heightAboveDock('Paragraph 60.')).toBe(before);

    // One notch adds 64 to the offset of a turned list, so a row at 0 goes to -64 where there is
    // room.
    phone.wheelUp('Paragraph 60.');
    await phone.rest();
    expect(phone.heightAboveDock('Paragraph 60.')).toBeLessThan(before);
});

test('whoever swipes the app away, and comes back, sees what the agent writes', async () => {
    const { phone, tell } = await openAnswer();
    // No end of this touch is reported, so the app can learn only from the two app states that the
    // finger is gone.
    phone.drag('Paragraph 60.', 10);
    for (const app_state of ['background', 'active']) phone.emit('appStateDidChange', { app_state });
    for (const words of ['Still at it', 'All is well']) {
        await tell(words);
        await phone.shows(words);
    }
    expect(phone.heightAboveDock('All is well')).toBe(0);
});

test('more lines of a diff open below the pressed line at the newest end too', async () => {
    const session = await local.computer.startSession();
    // Even places hold the 43 old lines and odd ones the 42 new, which makes 43 before and 85
    // after, as the hunk's header says.
    const lines = Array.from({ length: 85 }, (_, at) => (at % 2 ? `+new ${at}` : ` old ${at}`));
    const input = { changes: { 'a.txt': { diff: `@@ -1,43 +1,85 @@\n${lines.join('\n')}\n` } } };
    await session.play(async (turn) => {
        await turn.use(finishedTool('CodexPatch', input, 'Done'));
        await turn.say('That was all.');
    });
    const phone = await startSignedIn(`/session/${session.id}`);
    await phone.shows('old 78', 'That was all.');
    expect(phone.heightAboveDock('That was all.')).toBe(0);
    await phone.press('Show 5 more lines');
    await phone.shows('old 84');
    // Five lines of 18 points have come in the place of a bar of 30.
    await expect.poll(() => phone.heightAboveDock('That was all.')).toBe(-60);
});
