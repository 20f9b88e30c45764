import { useAuth } from '@/auth/AuthContext';
import { shouldShowFirstRunInstall } from '@/components/onboarding/firstRunOnboarding';
import { OnboardingLinkComputer } from '@/components/onboarding/LinkComputer';
import { Welcome } from '@/components/onboarding/Welcome';
import { useMachineChoices } from '@/hooks/useMachineChoices';
import { useIsDataReady } from '@/sync/storage/storageHooks';
import { MainView } from './MainView';

/** The first screen. Signing in and out changes it in place. */
export function HomePage() {
    return useAuth().isAuthenticated ? <SignedInHome /> : <Welcome />;
}

function SignedInHome() {
    const isDataReady = useIsDataReady();
    const machineCount = useMachineChoices().length;
    const isFirstRun = shouldShowFirstRunInstall({
        isAuthenticated: true,
        isDataReady,
        machineCount,
        isWeb: false,
        isRunningOnMac: false,
    });
    return isFirstRun ? <OnboardingLinkComputer /> : <MainView variant="phone" />;
}
