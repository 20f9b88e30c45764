import { use, useLayoutEffect, useState } from 'react';
import type { GestureResponderEvent } from 'react-native';
import { touches } from '@/platform/input/touches';
import { fingers, Moments } from '@/utils/input/fingers';
import { GroundContext } from './ground';
import { useIsNew } from './useIsNew';
import { useKnownSince } from './useKnownSince';

interface Decision {
    /**
     * True until the control has been in sight for long enough that a press can be meant for it. A control may be
     * `disabled` for as long, to show this. But then it can miss a press that came in time, if the program is busy when
     * that time ends.
     */
    isNew: boolean;
    /**
     * Makes the control's `onPress`. It ignores a tap that began before the user could see that the control stands
     * there, and the second tap of a double tap.
     */
    whenMeant(decide: () => void): (press: GestureResponderEvent) => void;
    /**
     * To be called when something moves the control within its row: `GroundContext` tells only of the row's own moves.
     */
    noteMove(): void;
}

/**
 * For every control whose press cannot be undone. `what` names the thing that is decided: when it changes, the control
 * counts as new again.
 */
export function useDecision(what: string): Decision {
    const isNew = useIsNew(what);
    const knownSince = useKnownSince(what);

    const ground = use(GroundContext);
    const [moves] = useState(() => new Moments());
    useLayoutEffect(() => ground?.(() => moves.note()), [ground, moves]);

    const isMeant = (press: GestureResponderEvent) => {
        const origin = touches.originOf(press);
        if (origin !== 'finger') return origin === 'noFinger' && (!isNew || performance.now() >= knownSince.current);
        // The phone calls the `onPress` that the control has when the finger lifts, even if the control has come to
        // mean something else since the finger came down.
        return fingers.meant(knownSince.current, moves);
    };
    return {
        isNew,
        whenMeant: (decide) => (press) => {
            if (isMeant(press)) decide();
        },
        noteMove: () => moves.note(),
    };
}
