import type { ReactNode } from 'react';
import type { GestureResponderEvent } from 'react-native';

export interface Touches {
    /** Wraps the whole app, and reports each finger that comes down to `fingers`, in dialogs too. */
    Root(props: { children: ReactNode }): ReactNode;
    /**
     * What has pressed a control: a finger that came down on the control, a finger that came down elsewhere, or no
     * finger, as with a key, a switch or a screen reader.
     */
    originOf(press: GestureResponderEvent): 'finger' | 'strayFinger' | 'noFinger';
}
