interface Place {
    isWeb: boolean;
    isRunningOnMac: boolean;
}

/** What the home shows where a list of sessions would be empty. */
export type HomeEmptyState = 'list' | 'link' | 'offline' | 'no-sessions';

export function resolveHomeEmptyState(home: {
    visibleSessionCount: number;
    hasArchivedSessions: boolean;
    machineCount: number;
    onlineMachineCount: number;
}): HomeEmptyState {
    if (home.visibleSessionCount > 0) return 'list';
    if (home.machineCount === 0) return 'link';
    if (home.onlineMachineCount === 0) return 'offline';
    return home.hasArchivedSessions ? 'list' : 'no-sessions';
}

/**
 * Whether the app shows first how to link a computer. Only once the store knows that there is no computer, and never
 * instead of sessions, which remain when their computer is removed.
 */
export function shouldShowFirstRunInstall({
    isAuthenticated,
    isDataReady,
    machineCount,
    hasSessions,
    isWeb,
    isRunningOnMac,
}: Place & {
    isAuthenticated: boolean;
    isDataReady: boolean;
    machineCount: number;
    hasSessions: boolean;
}): boolean {
    return isAuthenticated && isDataReady && machineCount === 0 && !hasSessions && !isWeb && !isRunningOnMac;
}

export function shouldShowOfflineMachinesBanner({
    machineCount,
    onlineMachineCount,
}: {
    machineCount: number;
    onlineMachineCount: number;
}): boolean {
    return machineCount > 0 && onlineMachineCount === 0;
}

/** Whether a tablet goes without its sidebar, so that nothing stands beside the first steps. */
export function shouldSuppressTabletShell(
    screen: Place & {
        isAuthenticated: boolean;
        isTablet: boolean;
        showInstallStep: boolean;
        isOnboardingRoute: boolean;
    },
): boolean {
    if (!screen.isAuthenticated || !screen.isTablet || screen.isWeb || screen.isRunningOnMac) return false;
    return screen.showInstallStep || screen.isOnboardingRoute;
}
