/*
 * Puts restoring an account by secret key on its route.
 */
import { RestoreBySecretKey } from '@/components/onboarding/signIn/RestoreBySecretKey';

export default function Restore() {
    return <RestoreBySecretKey />;
}
