import { use, useLayoutEffect, useState } from 'react';
import type { GestureResponderEvent } from 'react-native';
import { touches } from '@/platform/input/touches';
import { fingers, Moments } from '@/utils/input/fingers';
import { GroundContext } from './ground';
import { useIsNew } from './useIsNew';
import { useKnownSince } from './useKnownSince';

interface Decision {
    /**
     * It has not been in sight for long enough to be meant by anybody. A control that is `disabled` meanwhile shows it, but
     * a program that is busy as that ends costs it a press.
     */
    isNew: boolean;
    /** Makes the control's `onPress`. It drops the press of a finger that has not rested since the control stands there. */
    whenMeant(decide: () => void): (press: GestureResponderEvent) => void;
    /** For who moves the control within its row, where nobody else would know of it. */
    noteMove(): void;
}

/**
 * Every control takes its press through this whose work nobody can take back. `what` names the thing that is decided:
 * with another one the control is new.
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
        // The phone gives a press to the control as it is when the finger lifts, even if that is for something else now.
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
