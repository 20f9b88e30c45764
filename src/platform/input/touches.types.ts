import type { ReactNode } from 'react';
import type { GestureResponderEvent } from 'react-native';

export interface Touches {
    /** Stands round the whole app, and tells `fingers` of each one that comes down, in dialogs too. */
    Root(props: { children: ReactNode }): ReactNode;
    /**
     * What has pressed a control: a finger that came down on it, one that came down elsewhere, or none, as with a key, a
     * switch or a screen reader.
     */
    originOf(press: GestureResponderEvent): 'finger' | 'strayFinger' | 'noFinger';
}
