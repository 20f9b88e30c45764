import { memo } from 'react';
import { ScrollView } from 'react-native';
import { Text } from '@/components/kit/Text';
import { useSessionMessages } from '@/sync/storage/storageHooks';
import type { ChatListProps } from './chatListProps';

/** A session's transcript, with the newest entry at the bottom. */
export const ChatList = memo(({ session, topContentInset, bottomContentInset }: ChatListProps) => {
    const { messages } = useSessionMessages(session.id);
    return (
        <ScrollView contentContainerStyle={{ paddingTop: topContentInset, paddingBottom: bottomContentInset }}>
            {messages
                .slice(0, 60)
                .reverse()
                .map((message) => ('text' in message ? <Text key={message.id}>{message.text}</Text> : null))}
        </ScrollView>
    );
});
