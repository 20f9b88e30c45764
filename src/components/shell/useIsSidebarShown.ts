import { usePathname } from 'expo-router';
import { useAuth } from '@/auth/AuthContext';
import { useIsTablet } from '@/components/kit/useLayoutDimensions';
import { shouldShowFirstRunInstall, shouldSuppressTabletShell } from '@/components/onboarding/firstRunOnboarding';
import { useAllMachines, useIsDataReady } from '@/sync/storage/storageHooks';

const phone = { isWeb: false, isRunningOnMac: false };

/** Whether there is room for the sidebar and something to put into it: the first steps have the window to themselves. */
export function useIsSidebarShown(): boolean {
    const { isAuthenticated } = useAuth();
    const isTablet = useIsTablet();
    const isDataReady = useIsDataReady();
    const machineCount = useAllMachines({ includeOffline: true }).length;
    const isOnboardingRoute = usePathname().startsWith('/onboarding/');
    const showInstallStep = shouldShowFirstRunInstall({ ...phone, isAuthenticated, isDataReady, machineCount });
    const isSuppressed = shouldSuppressTabletShell({
        ...phone,
        isAuthenticated,
        isTablet,
        showInstallStep,
        isOnboardingRoute,
    });
    return isAuthenticated && isTablet && !isSuppressed;
}
