import { useLocalSearchParams, useRoute } from 'expo-router';
import { WithSession } from '@/components/session/placeholders/WithSession';
import { MessageDetail } from '@/components/tools/page/MessageDetail';

export default function MessageScreen() {
    const { id, messageId } = useLocalSearchParams<{ id: string; messageId: string }>();
    // The route's own parameters are decoded once. The hook above does it again, and would make "a b" of "a%20b".
    const { file } = (useRoute().params ?? {}) as { file?: string };
    return (
        <WithSession id={id}>
            <MessageDetail id={id} messageId={messageId} focusFile={file} />
        </WithSession>
    );
}
