import { useSyncExternalStore } from 'react';
import { View } from 'react-native';
import { useSafeArea } from '../screen/safeArea';
import type { AboveKeyboardLayer } from './aboveKeyboard.types';
import { keyboard } from './keyboard';

// In a browser its children inherit that it takes no touches: those that want them say so.
const layer = { position: 'absolute', inset: 0, justifyContent: 'flex-end', pointerEvents: 'none' } as const;
// What grows in it, as a field does with each letter, lays out nothing around it.
const contained: object = { contain: 'size layout' };

export const AboveKeyboard: AboveKeyboardLayer = ({ children }) => {
    const { bottom } = useSafeArea();
    const covered = useSyncExternalStore(keyboard.subscribe, keyboard.height);
    const transform = [{ translateY: -Math.max(0, covered - bottom) }];
    return <View style={[layer, contained, { paddingBottom: bottom, transform }]}>{children}</View>;
};
