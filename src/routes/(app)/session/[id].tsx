import { useLocalSearchParams } from 'expo-router';
import { Session } from '@/components/session/Session';

export default function SessionScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    // The router may hand a screen that it prepared for one session to another.
    return <Session key={id} id={id} />;
}
