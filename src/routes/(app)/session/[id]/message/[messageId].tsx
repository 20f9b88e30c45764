import { useLocalSearchParams } from 'expo-router';
import { MessageDetail } from '@/components/tools/page/MessageDetail';

export default function MessageScreen() {
    const { id, messageId, file } = useLocalSearchParams<{ id: string; messageId: string; file?: string }>();
    return <MessageDetail id={id} messageId={messageId} focusFile={file} />;
}
