import { useLocalSearchParams } from 'expo-router';
import { Files } from '@/components/files/Files';

export default function FilesScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    return <Files id={id} />;
}
