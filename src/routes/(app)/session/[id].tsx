import { useLocalSearchParams } from 'expo-router';
import { SessionView } from '@/components/session/screen/SessionView';

export default function SessionScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    // The router may hand a screen that it prepared for one session to another.
    return <SessionView key={id} id={id} />;
}
