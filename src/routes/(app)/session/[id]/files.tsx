import { useLocalSearchParams } from 'expo-router';
import { ChangedFiles } from '@/components/files/changed/ChangedFiles';

export default function FilesScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    return <ChangedFiles key={id} sessionId={id} />;
}
