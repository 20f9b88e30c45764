/*
 * Draws badges as PNG files in memory and adds them to a message through the app's photo library.
 */
import { drawBadge } from '../../../dev/computer/scratch/png';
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
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button('Photo Library').tap()]);
    await chooser.setFiles(files);
    // For a last file 'b.png' this awaits the button 'Delete b.jpg'.
    await button(`Delete ${files.at(-1)?.name.replace('png', 'jpg')}`).waitFor();
}
