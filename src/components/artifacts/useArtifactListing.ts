import { useEffect, useState } from 'react';
import { sync } from '@/sync/sync';
import { backoff } from '@/utils/async/time';

/** `failed`: nothing is known of documents that the store lacks. */
type ArtifactListing = 'asking' | 'listed' | 'failed';

/** Asks the relay for the list of documents, if `isWanted` is true on the first render. */
export function useArtifactListing(isWanted = true): ArtifactListing {
    const [listing, setListing] = useState<ArtifactListing>(isWanted ? 'asking' : 'listed');
    useEffect(() => {
        if (listing !== 'asking') return;
        // The engine logs a failure; the screen goes on with what the store holds.
        backoff(sync.fetchArtifactsList).then(
            () => setListing('listed'),
            () => setListing('failed'),
        );
    }, [listing]);
    return listing;
}
