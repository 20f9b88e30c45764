import { randomUUID } from 'node:crypto';
import type { Session } from '../../../dev/computer/session';
import type { Phone, PhoneOptions } from './phone';
import type { Stage } from './stage';

/** A phone that shows a session. */
export type SessionScreen = ReturnType<typeof onSessionScreen>;

/** Finds only what can be seen, because the screens below the one in front keep their views. */
export function onSessionScreen(phone: Phone) {
    const { page } = phone;
    const field = page.getByPlaceholder('Type a message ...').filter({ visible: true });
    const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
    return {
        ...phone,
        field,
        button,
        /** Presses a button that may disappear by itself at any moment. */
        pressIfThere: (name: string) =>
            button(name).evaluateAll((found) => (found[0] as HTMLElement | undefined)?.click()),
        /**
         * Finds words on the screen, but neither those in the composer's field nor those that only a screen reader
         * hears.
         */
        text: (words: string | RegExp) =>
            page
                .getByText(words, { exact: true })
                .and(page.locator(':not(textarea, [data-testid=only-heard] *)'))
                .filter({ visible: true }),
        /** Returns when the field is empty again. */
        async send(message: string): Promise<void> {
            await field.fill(message);
            await button('Send').click();
            await page.waitForFunction((box) => (box as HTMLTextAreaElement).value === '', await field.elementHandle());
        },
        /** Goes to another session as by a tap on a notification, which is quicker than loading the app again. */
        async show(session: Pick<Session, 'id'>): Promise<void> {
            await phone.play('tapNotification', { sessionId: session.id }, randomUUID());
            await page.waitForURL(`**/session/${session.id}`);
            await field.waitFor();
        },
    };
}

/** Another phone of the test account, started on a session's screen. */
export async function openSession(
    stage: Pick<Stage, 'openSignedIn'>,
    session: Pick<Session, 'id'>,
    options?: PhoneOptions,
): Promise<SessionScreen> {
    const screen = onSessionScreen(await stage.openSignedIn(`/session/${session.id}`, options));
    await screen.field.waitFor();
    return screen;
}

/** The user's messages that have reached the relay, oldest first. */
export async function receivedBy(session: Session): Promise<{ text: string; meta: Record<string, unknown> }[]> {
    return (await session.record.readTranscript())
        .filter(({ record }) => record.role === 'user')
        .map(({ record }) => ({ text: (record.content as { text: string }).text, meta: { ...record.meta } }));
}
