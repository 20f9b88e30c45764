/** Small secrets by key, kept by the platform's key store. Every call may throw when the key store is not usable. */
export interface SecureStore {
    getItem(key: string): string | null;
    setItem(key: string, value: string): void;
    getItemAsync(key: string): Promise<string | null>;
    setItemAsync(key: string, value: string): Promise<void>;
    deleteItemAsync(key: string): Promise<void>;
    /** Calls the listener with each change that another tab of the browser makes. */
    hearOthers(key: string, listener: (before: string | null, now: string | null) => void): void;
}
