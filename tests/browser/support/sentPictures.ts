/*
 * Feeds drawn PNG badges to the app's photo picker, and reads from the session's transcript which
 * pictures have arrived, so that a flow can compare the two.
 */
import { drawBadge } from '../../../dev/computer/scratch/png';
import type { Session } from '../../../dev/computer/session';
import type { SessionScreen } from './sessionScreen';

export const png = (name: string, side: number) => ({
    name,
    mimeType: 'image/png',
    buffer: drawBadge(side, [33, 99, 214], [245, 215, 110]),
});

export async function pickFromLibrary(
    { page, button }: SessionScreen,
    ...files: ReturnType<typeof png>[]
): Promise<void> {
    await button('Add photo').tap();
    // The wait starts before the tap, or a chooser that opens at once would be missed.
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button('Photo Library').tap()]);
    await chooser.setFiles(files);
    await button(`Delete ${files.at(-1)?.name.replace('png', 'jpg')}`).waitFor();
}

/** The pictures that have reached the relay, oldest first: each with its name and width. */
export const picturesOf = async (session: Session) =>
    (await session.record.readTranscript()).flatMap(({ record }) => {
        const { ev } =
            (record.content as { data?: { ev?: { t: string; name: string; image: { width: number } } } }).data ?? {};
        // A file event for a.jpg with width 800 gives 'a.jpg 800'. Records of another kind give
        // nothing.
        return ev?.t === 'file' ? [`${ev.name} ${ev.image.width}`] : [];
    });
