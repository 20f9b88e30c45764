import { useLocalSearchParams } from 'expo-router';
import { File } from '@/components/files/File';

export default function FileScreen() {
    const { id, path } = useLocalSearchParams<{ id: string; path: string }>();
    return <File id={id} path={path} />;
}
