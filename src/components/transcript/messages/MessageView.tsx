import { memo } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { layout } from '@/components/kit/dimensions/layout';
import { ToolView } from '@/components/tools/card/ToolView';
import type { AgentEvent, Message, ToolCallMessage } from '@/sync/transcript/messageTypes';
import type { Metadata } from '@/wire/metadata';
import { AgentTextBlock } from './AgentTextBlock';
import { agentEventText } from './agentEventText';
import { Notice } from './Notice';
import { UserTextBlock } from './UserTextBlock';

interface Props<Shown extends Message = Message> {
    message: Shown;
    metadata: Metadata | null;
    sessionId: string;
    /** What the agent said in the whole turn, when this message is the turn's answer. */
    copyText?: string;
}

/** One entry of the transcript. */
export const MessageView = memo((props: Props) => <View style={styles.column}>{blockOf(props)}</View>);

function blockOf({ message, metadata, sessionId, copyText }: Props) {
    switch (message.kind) {
        case 'user-text':
            return <UserTextBlock message={message} metadata={metadata} sessionId={sessionId} />;
        case 'agent-text':
            return <AgentTextBlock message={message} sessionId={sessionId} copyText={copyText} />;
        case 'tool-call':
            return <ToolCallBlock message={message} metadata={metadata} sessionId={sessionId} />;
        case 'agent-event':
            return <AgentEventBlock event={message.event} />;
        default:
            // The error names only the kind, because errors are logged, and the log holds no content.
            throw new Error(`Unknown message kind: ${(message as Message).kind}`);
    }
}

function AgentEventBlock({ event }: { event: AgentEvent }) {
    return <Notice text={agentEventText(event)} />;
}

function ToolCallBlock({ message, metadata, sessionId }: Props<ToolCallMessage>) {
    if (!message.tool) return null;
    return (
        <View style={styles.tool}>
            <ToolView
                // The list reuses a row for other messages. A half-filled form or an answer on its way must not go over
                // to them.
                key={message.id}
                tool={message.tool}
                metadata={metadata}
                messages={message.children}
                sessionId={sessionId}
                messageId={message.id}
            />
        </View>
    );
}

const styles = StyleSheet.create({
    column: { alignSelf: 'center', width: '100%', maxWidth: layout.maxWidth, overflow: 'hidden' },
    tool: { marginHorizontal: 8, overflow: 'hidden' },
});
