/*
 * Opens a new session, which starts by itself only if `autoSubmit` is exactly "1".
 */
import { useLocalSearchParams } from 'expo-router';
import { NewSession } from '@/components/newSession/NewSession';

export default function NewSessionScreen() {
    const { autoSubmit } = useLocalSearchParams<{ autoSubmit?: string }>();
    return <NewSession startsByItself={autoSubmit === '1'} />;
}
