import { useAuth } from '@/auth/AuthContext';
import { isRunningOnMac } from '@/components/kit/dimensions/deviceMetrics';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { shouldShowFirstRunInstall } from './firstRunOnboarding';

/** Whether the first steps replace the home screen. The sidebar must use the same answer, or both could be missing. */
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
