export type AppLifecycleState = 'active' | 'inactive' | 'background';

export interface AppLifecycle {
    current(): AppLifecycleState;
    /** Calls the listener with each new state. Returns the function that removes the listener. */
    subscribe(listener: (state: AppLifecycleState) => void): () => void;
}
