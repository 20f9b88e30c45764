/**
 * Runs one action at a time: a call during a run is dropped, not queued. The guard is set before the action starts, so
 * a double tap that arrives before the button is drawn disabled still runs it once.
 */
export function createSingleFlight(onBusyChange: (isBusy: boolean) => void) {
    let isRunning = false;
    return async (action: () => Promise<unknown>, onFailure: (error: unknown) => void): Promise<void> => {
        if (isRunning) return;
        isRunning = true;
        onBusyChange(true);
        try {
            await action();
        } catch (error) {
            onFailure(error);
        } finally {
            isRunning = false;
            onBusyChange(false);
        }
    };
}
