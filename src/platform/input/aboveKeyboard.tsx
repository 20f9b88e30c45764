import { DeviceEventEmitter } from 'react-native';
import { KeyboardStickyView } from 'react-native-keyboard-controller';
import { useSafeArea } from '../screen/safeArea';
import type { AboveKeyboardLayer } from './aboveKeyboard.types';
import { keyboard } from './keyboard';

// As large as its parent: on the phone a list cannot be scrolled where it reaches beyond the view that moves it.
const layer = { position: 'absolute', inset: 0, justifyContent: 'flex-end', pointerEvents: 'box-none' } as const;

// The phone moves the layer natively and tells React its new place afterwards, but not when a dialog has closed the
// keyboard. React would still look for the buttons at their old place, and end a press as soon as the finger moves.
// This event makes React read the new place. It waits for a frame because the layer moves right after `onDidHide`.
keyboard.onDidHide(() => requestAnimationFrame(() => DeviceEventEmitter.emit('onUserDrivenAnimationEnded')));

export const AboveKeyboard: AboveKeyboardLayer = ({ children }) => {
    const { bottom } = useSafeArea();
    return (
        <KeyboardStickyView offset={{ opened: bottom }} style={[layer, { paddingBottom: bottom }]}>
            {children}
        </KeyboardStickyView>
    );
};
