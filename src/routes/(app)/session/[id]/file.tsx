import { useLocalSearchParams } from 'expo-router';
import { SessionFile } from '@/components/files/file/SessionFile';

export default function FileScreen() {
    const { id, path, line, column } = useLocalSearchParams<{
        id: string;
        path?: string;
        line?: string;
        column?: string;
    }>();
    return <SessionFile key={`${id}/${path}`} sessionId={id} path={path} line={line} column={column} />;
}
