/*
 * Puts the onboarding settings on their route, without any parameters.
 */
import { OnboardingSettings } from '@/components/onboarding/OnboardingSettings';

export default function OnboardingSettingsScreen() {
    return <OnboardingSettings />;
}
