import { router } from 'expo-router';
import { breaksAddress } from '@/utils/breaksAddress';

export function openUser(id: string): void {
    if (!breaksAddress(id)) router.push(`/user/${encodeURIComponent(id)}`);
}
