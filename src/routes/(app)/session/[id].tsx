import { useLocalSearchParams } from 'expo-router';
import { Session } from '@/components/session/Session';

export default function SessionScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    return <Session id={id} />;
}
