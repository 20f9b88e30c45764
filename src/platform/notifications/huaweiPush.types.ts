/** The push service of phones that have no other. Most phones, and ordinary builds, do without. */
export interface HuaweiPush {
    /** The answer's form differs between versions of the service. */
    getToken(scope: string): Promise<unknown>;
    /** Calls the listener with each new token. Returns the function that removes the listener. */
    onTokenReceived(listener: (payload: unknown) => void): () => void;
}
