import type { StoreReview } from './storeReview.types';

/** A web page was not installed from a store, so it cannot ask for a review there. */
export const storeReview: StoreReview = { isAvailable: async () => false, request: async () => {} };
