import { DeviceEventEmitter } from 'react-native';
import { KeyboardStickyView } from 'react-native-keyboard-controller';
import { useSafeArea } from '../screen/safeArea';
import type { AboveKeyboardLayer } from './aboveKeyboard.types';
import { keyboard } from './keyboard';

// As large as its parent, since the phone scrolls no list that juts out of the view which moves it.
const layer = { position: 'absolute', inset: 0, justifyContent: 'flex-end', pointerEvents: 'box-none' } as const;

// The phone moves the layer by itself, and tells React its new place afterwards, but not where a dialog has taken the
// keyboard away: React would look for the buttons where they were, and end a press as soon as the finger moves. The layer
// moves right after this event.
keyboard.onDidHide(() => requestAnimationFrame(() => DeviceEventEmitter.emit('onUserDrivenAnimationEnded')));

export const AboveKeyboard: AboveKeyboardLayer = ({ children }) => {
    const { bottom } = useSafeArea();
    return (
        <KeyboardStickyView offset={{ opened: bottom }} style={[layer, { paddingBottom: bottom }]}>
            {children}
        </KeyboardStickyView>
    );
};
