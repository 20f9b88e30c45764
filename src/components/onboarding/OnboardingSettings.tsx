import { PlainPage } from '@/components/shell/PlainPage';

export function OnboardingSettings() {
    return <PlainPage title="onboarding/settings" />;
}
