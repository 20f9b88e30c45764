import { useSyncExternalStore } from 'react';
import { View } from 'react-native';
import { useSafeArea } from '../screen/safeArea';
import type { AboveKeyboardLayer } from './aboveKeyboard.types';
import { keyboard } from './keyboard';

// In a browser children inherit `pointerEvents`: those that take touches set their own.
const layer = { position: 'absolute', inset: 0, justifyContent: 'flex-end', pointerEvents: 'none' } as const;
// A field that grows in this layer, as with each letter, causes no layout outside the layer.
const contained: object = { contain: 'size layout' };

export const AboveKeyboard: AboveKeyboardLayer = ({ children }) => {
    const { bottom } = useSafeArea();
    const covered = useSyncExternalStore(keyboard.subscribe, keyboard.height);
    const transform = [{ translateY: -Math.max(0, covered - bottom) }];
    return <View style={[layer, contained, { paddingBottom: bottom, transform }]}>{children}</View>;
};
