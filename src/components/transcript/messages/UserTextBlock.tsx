/*
 * Draws a user's text message. `resolveUserTextLook` first decides what shows: Markdown in a
 * bubble, printed output, a note for a goal or a command, or nothing at all. The parts are stacked
 * in `LongPressCopyable`, which gets one text to copy for all of them, and `UserMessageFrame`
 * around it adds the author, the status and the retry button. A retry does not send again by
 * itself: it calls `takeBackMessage`, which returns the message to the composer.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { CodeView } from '@/components/diff/CodeView';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { MarkdownView } from '@/components/markdown/MarkdownView';
import { Typography } from '@/constants/Typography';
import { drawTabs } from '@/platform/screen/drawnTabs';
import { useSetting } from '@/sync/storage/hooks/accountHooks';
import { useIsMessageLate } from '@/sync/storage/hooks/transcriptHooks';
import { resolveUserMessageBubbleColor } from '@/sync/storage/settings/userMessageBubbleColors';
import { isOtherParticipantMessage } from '@/sync/transcript/messageSortKey';
import type { UserTextMessage } from '@/sync/transcript/messageTypes';
import { t } from '@/text/t';
import type { Metadata } from '@/wire/metadata';
import { LongPressCopyable } from './LongPressCopyable';
import { takeBackMessage } from './takeBackMessage';
import { UserMessageFrame } from './UserMessageFrame';
import { useOptionPress } from './useOptionPress';
import { resolveUserTextLook } from './userTextLook';

interface Props {
    message: UserTextMessage;
    /**
     * May be null. The look then treats the session's flavor as `claude` when it checks for a
     * repeated command.
     */
    metadata: Metadata | null;
    sessionId: string;
}

export function UserTextBlock({ message, metadata, sessionId }: Props) {
    const colorName = useSetting('userMessageBubbleColor');
    // Used twice: in the look it keeps a repeated command visible, and in the frame it brings up
    // the status.
    const isLate = useIsMessageLate(message.localId);
    const sendOption = useOptionPress(sessionId);
    // For example, a known command `/compact` gives a chip and no bubble, while `/goal ship it`
    // gives the bubble "ship it" with the goal note below.
    const look = resolveUserTextLook(message, metadata, isLate);
    // Has to stay below the hooks, which React needs in the same order on every render. It leaves
    // out the frame as well, so a hidden message that is still pending shows no status either.
    if (!look) return null;
    const { bubble, output, note, copyText } = look;
    return (
        <UserMessageFrame
            id={message.id}
            isLate={isLate}
            pending={message.pending}
            queuedWhileBusy={message.meta?.queuedWhileBusy}
            createdAt={message.createdAt}
            sendError={message.sendError}
            onRetry={() => takeBackMessage(sessionId, message)}
            author={message.author}
        >
            <LongPressCopyable text={copyText} style={isOtherParticipantMessage(message) ? atLeft : atRight}>
                {bubble === null ? null : (
                    <View style={[styles.bubble, styles.colored(colorName)]}>
                        <MarkdownView
                            markdown={bubble}
                            messageId={message.id}
                            sessionId={sessionId}
                            externalCopyHandler
                            onOptionPress={sendOption}
                        />
                    </View>
                )}
                {output === undefined ? null : <CodeView code={output} />}
                {note?.kind === 'goal' ? (
                    <View style={styles.goal}>
                        <Icon name="locate-outline" size={14} style={styles.goalIcon} />
                        <Text style={styles.goalText}>{t('message.sentAsGoal')}</Text>
                    </View>
                ) : null}
                {note?.kind === 'command' ? (
                    <View style={[styles.chip, styles.colored(colorName)]}>
                        <Text style={styles.command}>{drawTabs(note.label)}</Text>
                    </View>
                ) : null}
            </LongPressCopyable>
        </UserMessageFrame>
    );
}

/**
 * Lines up the parts inside the block on the side that the frame picks. Both ask
 * `isOtherParticipantMessage`, so they agree.
 */
const atLeft = { gap: 4, alignItems: 'flex-start' } as const;
const atRight = { gap: 4, alignItems: 'flex-end' } as const;

const styles = StyleSheet.create((theme) => ({
    // A function, because the colour depends on a setting that is known only at render time, and
    // not just on the theme. The bubble and the command chip share it.
    colored: (colorName: string) => {
        const { background, border } = resolveUserMessageBubbleColor(colorName, theme.dark);
        return { backgroundColor: background, borderColor: border, borderWidth: StyleSheet.hairlineWidth };
    },
    bubble: { maxWidth: '100%', paddingHorizontal: 14, borderRadius: 18 },
    chip: { maxWidth: '100%', paddingHorizontal: 10, paddingVertical: 5, borderRadius: 12, opacity: 0.75 },
    command: { ...Typography.mono(), fontSize: 13, lineHeight: 18, color: theme.colors.text },
    goal: { flexDirection: 'row', alignItems: 'center', gap: 4, paddingHorizontal: 4, opacity: 0.8 },
    goalIcon: { color: theme.colors.textSecondary },
    goalText: { fontSize: 12, lineHeight: 16, color: theme.colors.textSecondary },
}));
