import { useEffect, useLayoutEffect, useRef } from 'react';
import { appLifecycle } from '@/platform/app/appLifecycle';
import { saveUnsavedDocument, type UnsavedDocument } from '@/sync/storage/persistence';

/**
 * Stores what a document's form holds whenever the user turns to another app, because the phone may end this one there.
 * The next form of that name begins with it. Once the form is closed, nothing stays stored.
 */
export function useStoredOnLeave(form: string, unsaved: UnsavedDocument | null): void {
    const latest = useRef(unsaved);
    useLayoutEffect(() => {
        latest.current = unsaved;
    });
    useEffect(() => {
        const stopListening = appLifecycle.subscribe((state) => {
            if (state !== 'active') saveUnsavedDocument(form, latest.current);
        });
        return () => {
            stopListening();
            saveUnsavedDocument(form, null);
        };
    }, [form]);
}
