import type { SelectingHold } from './selectingHold.types';

// A finger that rests on a text selects it, and the press goes on meanwhile. As the finger lifts it counts, unless a hold
// has a handler of its own. Android selects after 400 ms, React Native waits for 500.
export const selectingHold: SelectingHold = { onLongPress: () => {}, delayLongPress: 400 };
