import { EmptyMainScreen } from '@/components/onboarding/EmptyMainScreen';

/** A home that the app replaces by the first steps as soon as it knows that there is no computer. */
export function FirstStepsSection() {
    return <EmptyMainScreen hasArchivedSessions onShowArchived={() => {}} />;
}
