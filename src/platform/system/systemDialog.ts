/*
 * Shows alerts through `takeTurns`, which gets a function to draw one and a test for an active
 * app. On each return to active it is told to show again.
 */
import { Alert } from 'react-native';
import { appLifecycle } from '../app/appLifecycle';
import { takeTurns } from './dialogTurns';
import type { SystemDialog } from './systemDialog.types';

const turns = takeTurns(
    (title, message, buttons) => Alert.alert(title, message, buttons, { cancelable: false }),
    () => appLifecycle.current() === 'active',
);
appLifecycle.subscribe((state) => {
    if (state === 'active') turns.showAgain();
});

export const systemDialog: SystemDialog = { mostButtons: 3, show: turns.show, withdrawAll: turns.withdrawAll };
