import { useLocalSearchParams, useRoute } from 'expo-router';
import { SessionChanges } from '@/components/files/changes/SessionChanges';
import { WithSession } from '@/components/session/placeholders/WithSession';

export default function SessionChangesScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    // These parameters are decoded once. `useLocalSearchParams` decodes them a second time, which would change a file
    // name with "%20" in it.
    const { file } = (useRoute().params ?? {}) as { file?: string };
    return (
        <WithSession id={id}>
            <SessionChanges id={id} file={file} />
        </WithSession>
    );
}
