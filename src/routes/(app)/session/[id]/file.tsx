/*
 * Shows one file of a session. The key joins session and path, so another file mounts a fresh
 * view, while a new line or column reaches the mounted one.
 */
import { useLocalSearchParams } from 'expo-router';
import { SessionFile } from '@/components/files/file/SessionFile';
import { WithSession } from '@/components/session/placeholders/WithSession';

export default function FileScreen() {
    const { id, path, line, column } = useLocalSearchParams<{
        id: string;
        path?: string;
        line?: string;
        column?: string;
    }>();
    return (
        <WithSession id={id}>
            <SessionFile key={`${id}/${path}`} sessionId={id} path={path} line={line} column={column} />
        </WithSession>
    );
}
