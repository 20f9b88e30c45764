import { useLocalSearchParams } from 'expo-router';
import { WithFilesSidebar } from '@/components/files/sidebar/WithFilesSidebar';
import { SessionView } from '@/components/session/screen/SessionView';

export default function SessionScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    // With a key, because the router may reuse a screen that it prepared for one session for another.
    return (
        <WithFilesSidebar sessionId={id}>
            <SessionView key={id} id={id} />
        </WithFilesSidebar>
    );
}
