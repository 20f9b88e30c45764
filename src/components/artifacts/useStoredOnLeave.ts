import { useLayoutEffect, useRef } from 'react';
import { appLifecycle } from '@/platform/app/appLifecycle';
import { saveUnsavedDocument, type UnsavedDocument } from '@/sync/storage/persistence';

/**
 * Stores what a document's form holds whenever the user turns to another app, because the phone may end this one there.
 * The next form of that name begins with it. Once the user has closed the form, nothing stays stored. In the background
 * Android may close it with all other screens, and then it stays: so a form whose document is saved deletes it itself.
 */
export function useStoredOnLeave(form: string, unsaved: UnsavedDocument | null): void {
    const latest = useRef(unsaved);
    useLayoutEffect(() => {
        latest.current = unsaved;
    });
    // Not `useEffect`: its cleanup may run late, when the app is in front again, and would delete the stored text.
    useLayoutEffect(() => {
        const stopListening = appLifecycle.subscribe((state) => {
            if (state !== 'active') saveUnsavedDocument(form, latest.current);
        });
        return () => {
            stopListening();
            if (appLifecycle.current() === 'active') saveUnsavedDocument(form, null);
        };
    }, [form]);
}
