import type { StoreReview } from './storeReview.types';

/** A page comes from no store. */
export const storeReview: StoreReview = { isAvailable: async () => false, request: async () => {} };
