import type { SelectingHold } from './selectingHold.types';

// A finger that rests on a text selects it. When the finger lifts, React Native still calls `onPress`, unless there is
// an `onLongPress`. Android selects after 400 ms, but React Native waits 500 ms for a long press by default.
export const selectingHold: SelectingHold = { onLongPress: () => {}, delayLongPress: 400 };
