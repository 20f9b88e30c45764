import { useNavigation } from 'expo-router';
import { createContext, type ReactNode, use, useEffect, useState } from 'react';
import { appLifecycle } from '@/platform/app/appLifecycle';

const MINUTE_MS = 60_000;
/** The times in a list are precise to the minute. */
const thisMinute = () => Math.floor(Date.now() / MINUTE_MS) * MINUTE_MS;

const ReturnedAt = createContext<number | undefined>(undefined);

/** Updates the times in a list whenever the user comes back to it, and renders nothing else. */
export function ReturnedAtProvider({ children }: { children: ReactNode }) {
    const screen = useNavigation();
    const [returnedAt, setReturnedAt] = useState(thisMinute);
    useEffect(() => {
        const renew = () => setReturnedAt(thisMinute());
        const ends = [
            appLifecycle.subscribe((state) => state === 'active' && renew()),
            screen.addListener('focus', renew),
        ];
        return () => {
            for (const end of ends) end();
        };
    }, [screen]);
    return <ReturnedAt value={returnedAt}>{children}</ReturnedAt>;
}

export const useReturnedAt = (): number | undefined => use(ReturnedAt);
