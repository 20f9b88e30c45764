import { useEffect, useState } from 'react';
import { sync } from '@/sync/sync';

/**
 * Asks the relay once for the list of documents, if `isWanted` is true on the first render. Returns whether it is still
 * asking.
 */
export function useArtifactListing(isWanted = true): boolean {
    const [isListing, setListing] = useState(isWanted);
    useEffect(() => {
        // The engine logs a failure; the screen goes on with what the store holds.
        const end = () => setListing(false);
        if (isListing) sync.fetchArtifactsList().then(end, end);
    }, [isListing]);
    return isListing;
}
