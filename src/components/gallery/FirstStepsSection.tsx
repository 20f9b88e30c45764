import { EmptyMainScreen } from '@/components/onboarding/EmptyMainScreen';

/**
 * The empty home screen. The app itself shows the first steps instead, as soon as it knows that there is no computer.
 */
export function FirstStepsSection() {
    return <EmptyMainScreen hasArchivedSessions onShowArchived={() => {}} />;
}
