import { useLocalSearchParams, useRoute } from 'expo-router';
import { WithSession } from '@/components/session/placeholders/WithSession';
import { MessageDetail } from '@/components/tools/page/MessageDetail';

export default function MessageScreen() {
    const { id, messageId } = useLocalSearchParams<{ id: string; messageId: string }>();
    // These parameters are decoded once. `useLocalSearchParams` decodes them a second time, which would turn "a%20b"
    // into "a b".
    const { file } = (useRoute().params ?? {}) as { file?: string };
    return (
        <WithSession id={id}>
            <MessageDetail id={id} messageId={messageId} focusFile={file} />
        </WithSession>
    );
}
