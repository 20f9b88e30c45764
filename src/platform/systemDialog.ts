/*
 * Shows each dialog at once, as an alert that only its buttons close.
 */
import { Alert } from 'react-native';
import type { SystemDialog } from './systemDialog.types';

export const systemDialog: SystemDialog = {
    mostButtons: 3,
    show: (title, message, buttons) => Alert.alert(title, message, buttons, { cancelable: false }),
};
