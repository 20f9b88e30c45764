import { AppState, Dimensions, type GestureResponderEvent, View } from 'react-native';
import { fingers } from '@/utils/input/fingers';
import { keyboard } from './keyboard';
import type { Touches } from './touches.types';

const fill = { flex: 1 } as const;

fingers.clocksApart = Number.POSITIVE_INFINITY;

function cameDown({ nativeEvent: { pageX, pageY, timestamp } }: GestureResponderEvent): void {
    // A touch may wait while the program is busy: the one that waited for the shortest time tells the clocks best.
    fingers.clocksApart = Math.min(fingers.clocksApart, performance.now() - timestamp);
    fingers.cameDown(pageX, pageY, timestamp);
}

/** The types do not know this event. */
const hearing: object = { onTouchStartCapture: cameDown };

const upset = () => fingers.upheavals.note();
// The window has it again after the phone's own dialogs and menus, in which no touch is heard, and after its shade.
AppState.addEventListener('focus', upset);
Dimensions.addEventListener('change', upset);
keyboard.subscribe(upset);

export const touches: Touches = {
    Root: ({ children }) => (
        <View {...hearing} style={fill}>
            {children}
        </View>
    ),
    // A press goes to the control on which the finger came down, wherever that has moved since.
    originOf: ({ nativeEvent }) => (nativeEvent.changedTouches ? 'finger' : 'noFinger'),
};
