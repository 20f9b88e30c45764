/*
 * Lists a session's changed files. The key mounts a fresh list when the route changes to another
 * session.
 */
import { useLocalSearchParams } from 'expo-router';
import { ChangedFiles } from '@/components/files/changed/ChangedFiles';
import { WithSession } from '@/components/session/placeholders/WithSession';

export default function FilesScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    return (
        <WithSession id={id}>
            <ChangedFiles key={id} sessionId={id} />
        </WithSession>
    );
}
