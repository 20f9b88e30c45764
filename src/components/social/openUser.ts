/*
 * Opens a user's page, unless `breaksAddress` turns the id down.
 */
import { router } from 'expo-router';
import { breaksAddress } from '@/utils/addresses/breaksAddress';

export function openUser(id: string): void {
    if (!breaksAddress(id)) router.navigate(`/user/${encodeURIComponent(id)}`);
}
