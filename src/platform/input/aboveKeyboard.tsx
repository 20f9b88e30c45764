import { KeyboardStickyView } from 'react-native-keyboard-controller';
import { useSafeArea } from '../screen/safeArea';
import type { AboveKeyboardLayer } from './aboveKeyboard.types';

// As large as its parent, since the phone scrolls no list that juts out of the view which moves it.
const layer = { position: 'absolute', inset: 0, justifyContent: 'flex-end', pointerEvents: 'box-none' } as const;

export const AboveKeyboard: AboveKeyboardLayer = ({ children }) => {
    const { bottom } = useSafeArea();
    return (
        <KeyboardStickyView offset={{ opened: bottom }} style={[layer, { paddingBottom: bottom }]}>
            {children}
        </KeyboardStickyView>
    );
};
