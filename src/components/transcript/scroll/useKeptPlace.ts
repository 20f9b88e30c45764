import { useLayoutEffect, useState } from 'react';
import type { ScrollTracker } from './scrollTracker';

/** After this time a screen that has come to the front is part of the window again, and its list follows its rows. */
const ATTACHED_AFTER_MS = 100;

function createHolder<Value>() {
    let held: Value | undefined;
    return (value: Value, isHeld: boolean): Value => {
        if (!isHeld || held === undefined) held = value;
        return held;
    };
}

/**
 * Keeps the place of a list while another screen covers it. New entries are listed only once the list is back at its
 * place, because a covered list does not move along with its rows.
 */
export function useKeptPlace<Items>(tracker: ScrollTracker, isActive: boolean, items: Items): Items {
    const [hold] = useState(createHolder<Items>);
    const [isHeld, setHeld] = useState(false);
    useLayoutEffect(() => {
        // A screen that was only prepared, for a session row under a finger, has no place to keep yet.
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
