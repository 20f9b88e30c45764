import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback } from 'react';
import { useAuth } from '@/auth/AuthContext';

/** The key of a computer whose link was opened while nobody was signed in. */
let heldKey: string | undefined;

export function holdRequest(publicKey: string | undefined): void {
    heldKey = publicKey ?? heldKey;
}

/**
 * For the home screen, where every sign-in ends. Opens the question about a computer whose link was opened before the
 * sign-in.
 */
export function useHeldRequest(): void {
    const { isAuthenticated } = useAuth();
    const router = useRouter();
    useFocusEffect(
        useCallback(() => {
            if (!isAuthenticated || heldKey === undefined) return;
            router.navigate(`/terminal?${heldKey}`);
            heldKey = undefined;
        }, [isAuthenticated, router]),
    );
}
