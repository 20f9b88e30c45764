/*
 * Works through the bars and forms on a session screen: spoken results, the agent's goal, its
 * questions and its running activities. `command` makes the agent side act, the buttons answer,
 * and relay faults refuse single calls to show that nothing typed is lost. The tests share one
 * session and build on each other in their order, as the form answered in the third is the one
 * that the second has asked for.
 */
import { expect, it } from 'vitest';
import { decide } from './support/controls';
import { findUnnamed } from './support/screenReader';
import { openSession } from './support/sessionScreen';
import { openStage } from './support/stage';

const stage = await openStage();
const { computer, command, relay } = stage.local;
const other = await computer.startSession();
const session = await computer.startSession();
// Comes before the screen opens, so this result is already old when it is first seen and must wait
// at "Paused".
await command('result-voice "Said before"');
const screen = await openSession(stage, session, { theme: 'dark' });
const { page, button, text, play } = screen;
/**
 * As one string, in which a test can search for an answer wherever the transcript holds it.
 */
const transcript = async () => JSON.stringify(await session.record.readTranscript());

it('plays a spoken result by itself only when it is new and wanted', async () => {
    await text('Paused').waitFor();
    // A browser lets a page make sounds only after a touch.
    await screen.field.click();
    expect(await play('countPlays')).toBe(0);
    await command('result-voice "The build is green."');
    await text('Finished').waitFor();
    await command('setting voiceResultAutoplay false');
    await command('task running');
    await text('Running the tests').waitFor();
    await command('result-voice "All is well."');
    await text('Paused').waitFor();
    // Of three results only "The build is green." was both new and wanted, so there is one play
    // and one file. The other two have left no file either.
    expect([await play('countPlays'), ((await play('listFiles')) as string[]).length]).toEqual([1, 1]);
    await button('Play').click();
    await text('Finished').waitFor();
});

it('edits and clears a goal, and offers no stop', async () => {
    await command('goal');
    // This question stays open at the end of the test, and the next test answers it.
    await command('question mixed');
    await text('2 more questions').waitFor();
    await screen.picture('status-bars');
    expect([await button('Stop goal').count(), await findUnnamed(page)]).toEqual([0, []]);
    await button('Edit goal').click();
    const goal = page.getByPlaceholder('Current goal');
    // The spaces around the text are there to be cut off: after the refusal the field has to hold
    // "Ship it".
    await goal.fill(' Ship it ');
    // Refuses one call only, so the second press of "Save" goes through with the text that was
    // kept.
    relay.faults.set({ kind: 'callAnswer', at: 'goal-action', answer: 'notOk', text: 'Not now', times: 1 });
    await button('Save').click();
    await text('Not now').waitFor();
    await button('OK').click();
    await button('Edit goal').click();
    expect(await goal.inputValue()).toBe('Ship it');
    await button('Save').click();
    await text('Ship it').waitFor();

    // Neither a goal that was saved unchanged nor one that was refused comes back in place of the agent's next goal.
    await button('Edit goal').click();
    await button('Save').click();
    await command('goal "Write the docs"');
    await text('Write the docs').waitFor();
    await button('Edit goal').click();
    expect(await goal.inputValue()).toBe('Write the docs');
    await goal.fill('Rest');
    relay.faults.set({ kind: 'callAnswer', at: 'goal-action', answer: 'notOk', text: 'Not now', times: 1 });
    await button('Save').click();
    await text('Not now').waitFor();
    await button('OK').click();
    await command('goal "Tidy up"');
    await text('Tidy up').waitFor();
    await button('Edit goal').click();
    expect(await goal.inputValue()).toBe('Tidy up');
    await button('Cancel').click();
    await decide(button('Clear goal'));
    await text('Current goal').waitFor({ state: 'detached' });
});

it('answers a form with choices and words of its own, also after a failure', async () => {
    await text('2 more questions').click();
    await page.getByRole('checkbox', { name: /Postgres/ }).click();
    // One answer is not enough: the form can be sent only when its second question has a choice as
    // well.
    expect(await button('Send answer').isDisabled()).toBe(true);
    await page.getByRole('checkbox', { name: 'Orders' }).click();
    const own = page.getByRole('textbox', { name: 'Your own answer' }).first();
    await own.fill(' Refunds ');

    // The form is unchanged after the user has gone back to the transcript, or to another session.
    await page.keyboard.press('Escape');
    await own.waitFor({ state: 'detached' });
    await text('2 more questions').click();
    await screen.show(other);
    await own.waitFor({ state: 'detached' });
    await screen.show(session);
    await text('2 more questions').click();
    // The draft keeps the spaces as they were typed. They are cut off only on sending, where
    // `answers` has "Refunds".
    expect(await own.inputValue()).toBe(' Refunds ');
    // As after the phone has ended the app.
    await page.reload();
    await text('2 more questions').click();
    expect(await own.inputValue()).toBe(' Refunds ');
    await button('Cancel').click();
    await text('Dismiss this question?').waitFor();
    await screen.picture('question-dismissal');
    // "Cancel" merely asks. Going back from there leads to the form with its answers, which the
    // rest of the test sends.
    await button('Back').last().click();

    relay.faults.set({ kind: 'callAnswer', at: 'communication', answer: 'notOk', text: 'Not now', times: 1 });
    await decide(button('Send answer'));
    await text('Not now').waitFor();
    await screen.picture('question-form');
    await decide(button('Send answer'));
    await text('2 more questions').waitFor({ state: 'detached' });
    const answers = { db: { options: ['Postgres'] }, tables: { options: ['Orders'], custom: 'Refunds' } };
    // The transcript holds the answers as a JSON string within JSON, so the quotes in them are
    // escaped once more: `{"db":…}` appears as `"{\"db\":…}"`. The order of the keys in `answers`
    // has to match too.
    await expect.poll(transcript).toContain(JSON.stringify(JSON.stringify(answers)));
    await text('Tables: Orders, Refunds').waitFor();
});

it.each([
    ['free-text', 'Why do you need it?', 'Cancel'],
    ['unknown', /cannot show a "riddle" request/, 'Dismiss'],
])('lets the agent go on without an answer to a %s question', async (kind, banner, way) => {
    // The agent has to be done with the turn before, or the same check at the end could not be put
    // down to this question.
    await expect.poll(() => session.working).toBe(false);
    await command(`question ${kind}`);
    await text(banner).last().click();
    await decide(button(way));
    await expect.poll(() => session.working).toBe(false);
});

it('counts what a Kez session has going on', async () => {
    await command('activity');
    await screen.show(await computer.session());
    await text('2 +1 queued agents').waitFor();
});
