export type AppLifecycleState = 'active' | 'inactive' | 'background';

export interface AppLifecycle {
    current(): AppLifecycleState;
    /** Tells each change of state. Returns the function that removes the listener. */
    subscribe(listener: (state: AppLifecycleState) => void): () => void;
}
