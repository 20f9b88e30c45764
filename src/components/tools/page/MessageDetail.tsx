/*
 * Finds one message by its session and its own id and shows it under a header made from its tool
 * call. MessageDetail shows a spinner until the session, the loaded messages and the message
 * itself are there, then hands them to FullView, which chooses the drawing by the kind of message.
 * If loading is over and the message is not there, the page goes back by itself.
 */
import { Stack, useFocusEffect, useRouter } from 'expo-router';
import { memo, useCallback, useEffect } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Deferred } from '@/components/kit/Deferred';
import { PiecewiseText } from '@/components/kit/PiecewiseText';
import { Spinner } from '@/components/kit/Spinner';
import { Typography } from '@/constants/Typography';
import { useSession } from '@/sync/storage/hooks/sessionHooks';
import { useMessage, useSessionMessagePresence } from '@/sync/storage/hooks/transcriptHooks';
import { sync } from '@/sync/sync';
import type { Message } from '@/sync/transcript/messageTypes';
import type { Metadata } from '@/wire/metadata';
import { PageColumn, ToolFullView } from './ToolFullView';
import { ToolHeader } from './ToolHeader';

interface Props {
    id: string;
    messageId: string;
    focusFile?: string;
}

/** One message of a session on a page of its own. */
export function MessageDetail({ id, messageId, focusFile }: Props) {
    const router = useRouter();
    const session = useSession(id);
    const { isLoaded } = useSessionMessagePresence(id);
    const message = useMessage(id, messageId);
    const metadata = session?.metadata ?? null;
    // Undefined for other kinds of message and while the message is missing; the header then falls
    // back to a general title.
    const tool = message?.kind === 'tool-call' ? message.tool : undefined;
    // Before loading is over, a missing message may still arrive. Without `isLoaded` the page
    // would close before it had the chance.
    const isGone = isLoaded && !message;

    // The arrow passes on what the call returns, so a returned function is run by React as the
    // cleanup when `id` changes or the page is unmounted.
    useEffect(() => sync.onSessionVisible(id), [id]);
    // Only while this page is on top: otherwise `back` would close the page above it.
    useFocusEffect(
        useCallback(() => {
            // A change of `isGone` makes a new callback and so runs the effect again, which also
            // closes a page whose message vanishes while it is open.
            if (isGone) router.back();
        }, [isGone, router]),
    );

    return (
        <>
            <Stack.Screen
                options={{ headerTitle: () => <ToolHeader tool={tool} metadata={metadata} />, headerRight: undefined }}
            />
            <View style={styles.page}>
                {session && isLoaded && message ? (
                    <Deferred>
                        <FullView message={message} metadata={metadata} sessionId={id} focusFile={focusFile} />
                    </Deferred>
                ) : (
                    <Spinner />
                )}
            </View>
        </>
    );
}

interface FullViewProps {
    message: Message;
    metadata: Metadata | null;
    sessionId: string;
    focusFile?: string;
}

/**
 * Thanks to memo, a new render of the page does not draw a long message again as long as these
 * props stay the same.
 */
export const FullView = memo(({ message, metadata, sessionId, focusFile }: FullViewProps) => {
    switch (message.kind) {
        case 'tool-call':
            return (
                <ToolFullView
                    tool={message.tool}
                    metadata={metadata}
                    sessionId={sessionId}
                    messages={message.children}
                    focusFile={focusFile}
                />
            );
        case 'agent-text':
        case 'user-text':
            return (
                <PageColumn>
                    <PiecewiseText text={message.text} style={styles.text} />
                </PageColumn>
            );
        // An event that exists gives an empty page; the page does not close, since `isGone` is
        // about missing messages.
        case 'agent-event':
            return null;
    }
});

const styles = StyleSheet.create((theme) => ({
    page: { flex: 1, justifyContent: 'center', backgroundColor: theme.colors.surface },
    text: { ...Typography.default(), fontSize: 16, lineHeight: 24, color: theme.colors.text },
}));
