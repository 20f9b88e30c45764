import { useAuth } from '@/auth/AuthContext';
import { isRunningOnMac } from '@/components/kit/dimensions/deviceMetrics';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { shouldShowFirstRunInstall } from './firstRunOnboarding';

/** Whether the first steps take the place of the home. The sidebar goes by the same answer, or both would be missing. */
export function useIsFirstRun(): boolean {
    const { isAuthenticated } = useAuth();
    return useStorage(({ isDataReady, machinesLoaded, machines, sessionsData }) =>
        shouldShowFirstRunInstall({
            isAuthenticated,
            isDataReady: isDataReady && machinesLoaded && sessionsData !== null,
            machineCount: Object.keys(machines).length,
            hasSessions: !!sessionsData?.length,
            isWeb: false,
            isRunningOnMac: isRunningOnMac(),
        }),
    );
}
