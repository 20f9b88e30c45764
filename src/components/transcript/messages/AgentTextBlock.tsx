/*
 * Draws what the agent said as Markdown, with a copy button below it when there is text to copy.
 */
import { View } from 'react-native';
import { MarkdownView } from '@/components/markdown/MarkdownView';
import type { AgentTextMessage } from '@/sync/transcript/messageTypes';
import { MessageCopyButton } from './MessageCopyButton';
import { useOptionPress } from './useOptionPress';

interface Props {
    message: AgentTextMessage;
    sessionId: string;
    copyText?: string;
}

export function AgentTextBlock({ message, sessionId, copyText }: Props) {
    // Must stay above the early return, because React needs the same hooks in the same order at
    // each rendering.
    const sendOption = useOptionPress(sessionId);
    if (message.isThinking) return null;
    // The button's key gives it fresh state when the row gets another message.
    return (
        <View style={column}>
            <MarkdownView
                markdown={message.text}
                messageId={message.id}
                sessionId={sessionId}
                onOptionPress={sendOption}
            />
            {copyText ? <MessageCopyButton key={message.id} text={copyText} /> : null}
        </View>
    );
}

const column = { paddingHorizontal: 16, paddingVertical: 10 };
