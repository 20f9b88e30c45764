/*
 * Plays feedback as vibration patterns, and does nothing without a window or where the browser
 * cannot vibrate.
 */
import type { Haptics } from './haptics.types';

/** Takes milliseconds: shake, rest, shake, and so on. */
function shake(...pattern: number[]): void {
    if (typeof window !== 'undefined') window.navigator.vibrate?.(pattern);
}

export const hapticsLight: Haptics['hapticsLight'] = () => shake(10);
/**
 * Two shakes of 20 ms around a rest of 80.
 */
export const hapticsSuccess: Haptics['hapticsSuccess'] = () => shake(20, 80, 20);
export const hapticsError: Haptics['hapticsError'] = () => shake(30, 60, 30, 60, 30);
