import type { GestureResponderEvent } from 'react-native';
import { isLeftOver } from '@/components/kit/decision/isLeftOver';

/** Whoever taps once a second has seen the new screen by then. */
const NOTICED_AFTER_MS = 2_000;

let gaveWayAt = Number.NEGATIVE_INFINITY;

/** To be called when a form gives way to its session by itself: "Stop" then comes up where "Send" was. */
export function noteFormGaveWay(): void {
    gaveWayAt = performance.now();
}

/** Whether a press on "Stop" was for the "Send" of the form that stood there, by somebody who got tired of waiting. */
export function isMeantForForm(press: GestureResponderEvent): boolean {
    return isLeftOver(press, gaveWayAt, NOTICED_AFTER_MS);
}
