/*
 * Puts one side chat in a dialog of nearly the window's size, with a title bar above the embedded
 * session. The chat is looked up in its parent's list on each render, and the path at the time of
 * opening is remembered. When the chat leaves that list or the path changes, an effect calls
 * onClose.
 */
import { usePathname } from 'expo-router';
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { useShownSession } from '@/components/session/screen/useShownSession';
import { Typography } from '@/constants/Typography';
import { DIALOG_TITLE_ID } from '@/modal/dialogTitle';
import { useSideChatSessions } from '@/sync/storage/hooks/sessionHooks';
import { t } from '@/text/t';
import { IconButton } from '../IconButton';
import { EmbeddedSession } from './EmbeddedSession';
import { sideChatLabel } from './sideChats';

/** The margins that every dialog keeps free around itself. */
const MARGINS = 32;

/** A side chat over the whole window. It closes when its session is no longer a side chat. */
export function SideChatModal({ sessionId, onClose }: { sessionId: string; onClose: () => void }) {
    const { width, height } = useLayoutDimensions();
    // The chat is sought among its siblings because a chat without a summary is labelled by its
    // position. If it is missing, findIndex gives -1, and the entry at -1 is undefined, so chat is
    // undefined too.
    const siblings = useSideChatSessions(useShownSession(sessionId)?.metadata?.parentSessionId ?? '');
    const position = siblings.findIndex(({ id }) => id === sessionId);
    const chat = siblings[position];
    // It also closes when a screen is opened from here, such as a tool call's file, which would lie hidden below it.
    const pathname = usePathname();
    // State keeps the value of the first render, so later paths are compared with the one the
    // dialog was opened over.
    const [openedOver] = useState(pathname);
    const isOver = !chat || pathname !== openedOver;
    // Closing changes state outside this component, which must not happen while rendering, so it
    // waits for the effect. Until the dialog is gone, a missing chat renders as nothing.
    useEffect(() => {
        if (isOver) onClose();
    }, [isOver, onClose]);
    if (!chat) return null;
    return (
        <View style={[styles.window, { width: width - MARGINS, height: height - MARGINS }]}>
            <View style={styles.header}>
                <Icon font="Octicons" name="comment-discussion" size={16} />
                <Text id={DIALOG_TITLE_ID} role="heading" numberOfLines={1} style={styles.title}>
                    {sideChatLabel(chat, position)}
                </Text>
                <IconButton icon="x" label={t('sideChat.close')} onPress={onClose} />
            </View>
            <EmbeddedSession sessionId={sessionId} active />
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    window: { borderRadius: 16, overflow: 'hidden', backgroundColor: theme.colors.header.background },
    header: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 10,
        padding: 4,
        paddingLeft: 20,
        borderBottomWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.divider,
    },
    title: { ...Typography.default('semiBold'), flex: 1, fontSize: 16, color: theme.colors.text },
}));
