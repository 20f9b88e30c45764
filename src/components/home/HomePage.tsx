import { useAuth } from '@/auth/AuthContext';
import { OnboardingLinkComputer } from '@/components/onboarding/linkComputer/LinkComputer';
import { useHeldRequest } from '@/components/onboarding/pairingLink/heldRequest';
import { Welcome } from '@/components/onboarding/signIn/Welcome';
import { useIsFirstRun } from '@/components/onboarding/useIsFirstRun';
import { MainView } from './MainView';

/** The first screen. Signing in or out changes what it shows, but not the route. */
export function HomePage() {
    const { isAuthenticated } = useAuth();
    const isFirstRun = useIsFirstRun();
    useHeldRequest();
    if (!isAuthenticated) return <Welcome />;
    return isFirstRun ? <OnboardingLinkComputer /> : <MainView variant="phone" />;
}
