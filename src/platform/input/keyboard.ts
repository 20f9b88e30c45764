import { KeyboardController, KeyboardEvents } from 'react-native-keyboard-controller';
import { Listeners } from '@/utils/listeners';
import type { Keyboard } from './keyboard.types';

// React Native's own events come when the keyboard has arrived, and with the navigation bar taken off.

const listeners = new Listeners();
let height = KeyboardController.isVisible() ? KeyboardController.state().height : 0;

function change(next: number): void {
    if (next === height) return;
    height = next;
    listeners.tell();
}

// A keyboard that comes or goes without moving, as when the phone is turned, may tell only that it has.
for (const event of ['keyboardWillShow', 'keyboardDidShow'] as const) {
    KeyboardEvents.addListener(event, (shown) => change(shown.height));
}
for (const event of ['keyboardWillHide', 'keyboardDidHide'] as const) {
    KeyboardEvents.addListener(event, () => change(0));
}

export const keyboard: Keyboard = {
    height: () => height,
    subscribe: listeners.subscribe,
    isVisible: () => KeyboardController.isVisible(),
    onDidHide: (listener) => {
        const subscription = KeyboardEvents.addListener('keyboardDidHide', listener);
        return () => subscription.remove();
    },
    dismiss: () => void KeyboardController.dismiss(),
};
