import { useLocalSearchParams } from 'expo-router';
import { MessageDetail } from '@/components/session/MessageDetail';

export default function MessageScreen() {
    const { id, messageId } = useLocalSearchParams<{ id: string; messageId: string }>();
    return <MessageDetail id={id} messageId={messageId} />;
}
