import { usePathname } from 'expo-router';
import { useAuth } from '@/auth/AuthContext';
import { useIsTablet } from '@/components/kit/useLayoutDimensions';
import { useAllMachines, useIsDataReady } from '@/sync/storage/storageHooks';

/** Whether there is room for the sidebar and something to put into it: the first steps have the window to themselves. */
export function useIsSidebarShown(): boolean {
    const { isAuthenticated } = useAuth();
    const isTablet = useIsTablet();
    const isDataReady = useIsDataReady();
    const hasNoComputer = useAllMachines({ includeOffline: true }).length === 0;
    const isOnboarding = usePathname().startsWith('/onboarding/');
    return isAuthenticated && isTablet && !isOnboarding && !(isDataReady && hasNoComputer);
}
