import { usePathname } from 'expo-router';
import { useAuth } from '@/auth/AuthContext';
import { isRunningOnMac } from '@/components/kit/dimensions/deviceMetrics';
import { useIsTablet } from '@/components/kit/dimensions/useLayoutDimensions';
import { shouldSuppressTabletShell } from '@/components/onboarding/firstRunOnboarding';
import { useIsFirstRun } from '@/components/onboarding/useIsFirstRun';

/**
 * Whether the sidebar shows. That takes enough room and a signed-in account, and the first steps of a new account have
 * the window to themselves.
 */
export function useIsSidebarShown(): boolean {
    const { isAuthenticated } = useAuth();
    const isTablet = useIsTablet();
    const isSuppressed = shouldSuppressTabletShell({
        isAuthenticated,
        isTablet,
        showInstallStep: useIsFirstRun(),
        isOnboardingRoute: usePathname().startsWith('/onboarding/'),
        isWeb: false,
        isRunningOnMac: isRunningOnMac(),
    });
    return isAuthenticated && isTablet && !isSuppressed;
}
