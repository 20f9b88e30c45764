import { useLayoutEffect, useState } from 'react';
import type { ScrollTracker } from './scrollTracker';

/** By then a screen that is in front again is part of the window, and follows its rows. */
const ATTACHED_AFTER_MS = 100;

function createHolder<Value>() {
    let held: Value | undefined;
    return (value: Value, isHeld: boolean): Value => {
        if (!isHeld || held === undefined) held = value;
        return held;
    };
}

/**
 * Keeps the place of a list that another screen covers. What comes meanwhile is listed once the list has its place again,
 * since nobody moves the rows along below another screen.
 */
export function useKeptPlace<Items>(tracker: ScrollTracker, isActive: boolean, items: Items): Items {
    const [hold] = useState(createHolder<Items>);
    const [isHeld, setHeld] = useState(false);
    useLayoutEffect(() => {
        // A screen that is prepared for a touched row was never in front.
        if (!isActive) return;
        tracker.setCovered(false);
        const timer = setTimeout(() => setHeld(false), ATTACHED_AFTER_MS);
        return () => {
            clearTimeout(timer);
            tracker.setCovered(true);
            setHeld(true);
        };
    }, [tracker, isActive]);
    return hold(items, isHeld);
}
