/*
 * Starts the phone's feedback through Expo without waiting for its end.
 */
import { ImpactFeedbackStyle, impactAsync, NotificationFeedbackType, notificationAsync } from 'expo-haptics';
import type { Haptics } from './haptics.types';

/**
 * Nobody holds the promises, so a failure not caught here would become an unhandled rejection.
 */
const ignore = () => {};

export const hapticsLight: Haptics['hapticsLight'] = () => void impactAsync(ImpactFeedbackStyle.Light).catch(ignore);
export const hapticsSuccess: Haptics['hapticsSuccess'] = () =>
    void notificationAsync(NotificationFeedbackType.Success).catch(ignore);
export const hapticsError: Haptics['hapticsError'] = () =>
    void notificationAsync(NotificationFeedbackType.Error).catch(ignore);
