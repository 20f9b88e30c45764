/*
 * Puts restoring an account by code on its route.
 */
import { RestoreByCode } from '@/components/onboarding/signIn/RestoreByCode';

export default function Restore() {
    return <RestoreByCode />;
}
