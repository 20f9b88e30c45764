import { AppState, Dimensions, type GestureResponderEvent, View } from 'react-native';
import { fingers } from '@/utils/input/fingers';
import { keyboard } from './keyboard';
import type { Touches } from './touches.types';

const fill = { flex: 1 } as const;

fingers.clocksApart = Number.POSITIVE_INFINITY;

function cameDown({ nativeEvent: { pageX, pageY, timestamp } }: GestureResponderEvent): void {
    // `timestamp` counts from another start than `performance.now()`. An event may come late while the program is busy,
    // so the smallest difference that was ever seen is the most exact.
    fingers.clocksApart = Math.min(fingers.clocksApart, performance.now() - timestamp);
    fingers.cameDown(pageX, pageY, timestamp);
}

/** React Native's types lack this event. */
const hearing: object = { onTouchStartCapture: cameDown };

const upset = () => fingers.upheavals.note();
// The window gets the focus back after the phone's own dialogs and menus, in which the app hears no touches, and after
// the notification shade.
AppState.addEventListener('focus', upset);
Dimensions.addEventListener('change', upset);
keyboard.subscribe(upset);

export const touches: Touches = {
    Root: ({ children }) => (
        <View {...hearing} style={fill}>
            {children}
        </View>
    ),
    // On a phone a press goes to the control on which the finger came down, even if that control has moved since.
    originOf: ({ nativeEvent }) => (nativeEvent.changedTouches ? 'finger' : 'noFinger'),
};
