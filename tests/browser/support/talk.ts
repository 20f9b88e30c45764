import type { SessionScreen } from './sessionScreen';

/** Puts a finger on the microphone. Returns the functions that slide and lift the finger. */
export async function holdMicrophone({ page, context, button }: SessionScreen) {
    const pill = button('Hold to talk').filter({ visible: true });
    await pill.click({ trial: true });
    const box = (await pill.boundingBox())!;
    const [x, y] = [Math.round(box.x + box.width / 2), Math.round(box.y + box.height / 2)];
    const finger = await context.newCDPSession(page);
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] });
    return {
        async slide(up: number): Promise<void> {
            await finger.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x, y: y - up }] });
            // To the browser, a finger that lifts while it moves starts a fling, and the next tap only stops that.
            await page.waitForTimeout(150);
        },
        lift: () => finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] }),
    };
}

/** Holds the microphone long enough for a command, and lets go. */
export async function speak(screen: SessionScreen): Promise<void> {
    const finger = await holdMicrophone(screen);
    await screen.text(/^Release to send/).waitFor();
    await screen.page.waitForTimeout(350);
    await finger.lift();
}
