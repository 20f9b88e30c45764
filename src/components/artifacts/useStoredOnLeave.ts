import { useCallback, useLayoutEffect, useRef } from 'react';
import { account } from '@/auth/account';
import { appLifecycle } from '@/platform/app/appLifecycle';
import { saveUnsavedDocument, type UnsavedDocument } from '@/sync/storage/persistence';

/**
 * Stores what a document's form holds whenever the user turns to another app, because the phone may end this one there,
 * and when the form closes, because a browser's own Back closes it without a question. The next form of that name begins
 * with it. Returns the function that forgets it for good, to be called once it is saved or discarded.
 */
export function useStoredOnLeave(form: string, unsaved: UnsavedDocument | null): () => void {
    const latest = useRef(unsaved);
    const isForgotten = useRef(false);
    useLayoutEffect(() => {
        latest.current = unsaved;
    });
    // Not `useEffect`: its cleanup may run late, when the next form of that name has opened.
    useLayoutEffect(() => {
        const store = () => {
            // A log-out closes the form only after it has deleted everything.
            if (account.isSignedIn) saveUnsavedDocument(form, isForgotten.current ? null : latest.current);
        };
        const stopListening = appLifecycle.subscribe((state) => {
            if (state !== 'active') store();
        });
        return () => {
            stopListening();
            store();
        };
    }, [form]);
    return useCallback(() => {
        isForgotten.current = true;
        saveUnsavedDocument(form, null);
    }, [form]);
}
