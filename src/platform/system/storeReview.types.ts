/** The store's own question for a rating and a few words, shown over the app. */
export interface StoreReview {
    isAvailable(): Promise<boolean>;
    /** The store decides whether the person sees it, and does not say. */
    request(): Promise<void>;
}
