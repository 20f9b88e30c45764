/** Small values by key, read and written at once. Nothing secret belongs here: it rests in clear text. */
export interface KeyValueStore {
    getString(key: string): string | undefined;
    getNumber(key: string): number | undefined;
    set(key: string, value: string | number): void;
    delete(key: string): void;
    getAllKeys(): string[];
    clearAll(): void;
}

export interface AccountStore extends KeyValueStore {
    /** From now on `set` stores nothing, until the app is loaded anew. */
    close(): void;
}
