import { useLocalSearchParams, useRoute } from 'expo-router';
import { SessionChanges } from '@/components/files/changes/SessionChanges';
import { WithSession } from '@/components/session/placeholders/WithSession';

export default function SessionChangesScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    // Decoded once. The hook above would do it again, and a name with "%20" in it would be another.
    const { file } = (useRoute().params ?? {}) as { file?: string };
    return (
        <WithSession id={id}>
            <SessionChanges id={id} file={file} />
        </WithSession>
    );
}
