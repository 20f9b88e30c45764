import { useRouter } from 'expo-router';

/** Opens the help for computers that cannot be reached, or leaves it open. */
export function useOfflineMachineTroubleshooting(): () => void {
    const router = useRouter();
    return () => router.navigate('/troubleshoot');
}
