import { useLocalSearchParams } from 'expo-router';
import { SessionInfo } from '@/components/session/SessionInfo';

export default function SessionInfoScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    return <SessionInfo id={id} />;
}
