import { useLocalSearchParams } from 'expo-router';
import { SessionChanges } from '@/components/files/SessionChanges';

export default function SessionChangesScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    return <SessionChanges id={id} />;
}
