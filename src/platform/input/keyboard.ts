import { KeyboardController, KeyboardEvents } from 'react-native-keyboard-controller';
import { Listeners } from '@/utils/listeners';
import type { Keyboard } from './keyboard.types';

// Not React Native's own `Keyboard`: its events come only once the keyboard has arrived, and its heights leave out the
// navigation bar.

const listeners = new Listeners();
let height = KeyboardController.isVisible() ? KeyboardController.state().height : 0;

function change(next: number): void {
    if (next === height) return;
    height = next;
    listeners.tell();
}

// A keyboard that comes or goes without an animation, as when the phone is turned, may send only the "Did" event.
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
