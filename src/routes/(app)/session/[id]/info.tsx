/*
 * Takes the session's id from the address and shows its information page.
 */
import { useLocalSearchParams } from 'expo-router';
import { SessionInfo } from '@/components/session/info/SessionInfo';

export default function SessionInfoScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    return <SessionInfo id={id} />;
}
